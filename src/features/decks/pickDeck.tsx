import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { fetched } from "../../core/ui/fetched";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { ensureDeck } from "./deckActions";
import { deckOptionsPage } from "./pages";
import type { DeckPickerAnswer, TargetDeckPickerProps } from "./TargetDeckPicker";
import { texts } from "./texts";

const Picker = fetched(async () => (await import("./TargetDeckPicker")).TargetDeckPicker);

const showPicker = (navigator: Navigator, props: Omit<TargetDeckPickerProps, "onAnswer">) =>
  navigator.showSheet<DeckPickerAnswer>((close) => <Picker {...props} onAnswer={close} />);

type PickedDeck = Pick<AnkiDeck, "id" | "name">;

/**
 * Lets the learner choose a deck, for cards to go to. A new one can be made on the way; it then stands selected in the
 * list, and is the choice of whoever closes it. Nothing when the learner leaves without a choice.
 */
export const pickTargetDeck = atom(
  null,
  async (get, set, { selected }: { selected?: DeckId } = {}): Promise<PickedDeck | undefined> => {
    const navigator = get(navigatorProvider);
    let current = selected;
    let made: PickedDeck | undefined;
    for (;;) {
      const answer = await showPicker(navigator, {
        title: texts.selectTargetDeck,
        isSelected: (deck) => deck?.id === current,
        offer: "newDeck",
      });
      if (answer && "createUnder" in answer) {
        // A page opens over everything else, so the list makes way for it and then comes back.
        const id = await navigator.push(deckOptionsPage, { parentDeckName: answer.createUnder });
        if (id === undefined) continue;
        current = id;
        made = (await DeckRepository.getAllDecks(get(appDatabaseProvider))).find((deck) => deck.id === id);
      } else if (answer && "deck" in answer) {
        const id = await set(ensureDeck, answer.deck);
        if (id.ok) return { id: id.value, name: answer.deck.name };
        AppToast.error(id.error);
      } else return made;
    }
  },
);

/** Where a deck is to lie: the full name of a deck, or no name for the top. */
export const pickParentDeck = atom(
  null,
  async (
    get,
    _set,
    { editingDeckId, parentDeckName }: { editingDeckId?: DeckId; parentDeckName?: string },
  ): Promise<{ name?: string } | undefined> => {
    const answer = await showPicker(get(navigatorProvider), {
      title: texts.selectParentDeck,
      isSelected: (deck) => deck?.name === parentDeckName,
      without: editingDeckId,
      offer: "topLevel",
    });
    if (!answer) return undefined;
    return { name: "deck" in answer ? answer.deck.name : undefined };
  },
);
