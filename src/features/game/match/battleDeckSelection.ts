import { storedSetting } from "../../../core/state/storedSetting";

export interface BattleDeck {
  /** Of the market. */
  readonly id: number;
  readonly title: string;
}

const keys = { id: "game_last_selected_deck_id", title: "game_last_selected_deck_title" };

/** The deck that games are played with; none until the learner has chosen one. */
export const battleDeckSelectionProvider = storedSetting<BattleDeck | undefined>({
  read: (store) => {
    const id = store.getNumber(keys.id) ?? 0;
    return id > 0 ? { id, title: store.getString(keys.title) ?? "" } : undefined;
  },
  write: (store, deck) => {
    store.set(keys.id, deck?.id ?? 0);
    store.set(keys.title, deck?.title ?? "");
  },
});
