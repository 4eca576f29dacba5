import { storedSetting } from "../../../core/state/storedSetting";

export interface BattleDeck {
  /** The id of a deck in the market. */
  readonly id: number;
  readonly title: string;
  /** The number of questions, if it is known. */
  readonly questions?: number | null;
}

const keys = {
  id: "game_last_selected_deck_id",
  title: "game_last_selected_deck_title",
  questions: "game_last_selected_deck_questions",
};

/** The deck for the next matches. `undefined` until the learner has chosen one. */
export const battleDeckSelectionProvider = storedSetting<BattleDeck | undefined>({
  read: (store) => {
    const id = store.getNumber(keys.id) ?? 0;
    if (id <= 0) return undefined;
    return {
      id,
      title: store.getString(keys.title) ?? "",
      questions: store.getNumber(keys.questions) || undefined,
    };
  },
  write: (store, deck) => {
    store.set(keys.id, deck?.id ?? 0);
    store.set(keys.title, deck?.title ?? "");
    store.set(keys.questions, deck?.questions ?? 0);
  },
});
