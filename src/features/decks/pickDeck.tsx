import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { lazyComponent } from "../../core/ui/lazyComponent";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { ensureDeck } from "./deckActions";
import { deckOptionsPage } from "./pages";
import type { DeckPickerAnswer, TargetDeckPickerProps } from "./TargetDeckPicker";
import { texts } from "./texts";

const Picker = lazyComponent(async () => (await import("./TargetDeckPicker")).TargetDeckPicker);

const showPicker = (navigator: Navigator, props: Omit<TargetDeckPickerProps, "onAnswer">) =>
  navigator.showSheet<DeckPickerAnswer>((close) => <Picker {...props} onAnswer={close} />);

type PickedDeck = Pick<AnkiDeck, "id" | "name">;

/**
 * Lets the learner choose a deck for cards, or create one. A new deck is selected in the list, and is also
 * returned if the learner closes the list. Otherwise, closing it returns `undefined`.
 */
export const pickTargetDeck = atom(
  null,
  async (get, set, { selected }: { selected?: DeckId } = {}): Promise<PickedDeck | undefined> => {
    const navigator = get(navigatorProvider);
    let selectedId = selected;
    let newDeck: PickedDeck | undefined;
    for (;;) {
      const answer = await showPicker(navigator, {
        title: texts.selectTargetDeck,
        isSelected: (deck) => deck?.id === selectedId,
        offer: "newDeck",
      });
      if (answer && "createUnder" in answer) {
        // Pages open over everything else, so the picker closes for this one and opens again afterwards.
        const id = await navigator.push(deckOptionsPage, { parentDeckName: answer.createUnder });
        if (id === undefined) continue;
        selectedId = id;
        newDeck = (await DeckRepository.getAllDecks(get(appDatabaseProvider))).find((deck) => deck.id === id);
      } else if (answer && "deck" in answer) {
        const id = await set(ensureDeck, answer.deck);
        if (id.ok) return { id: id.value, name: answer.deck.name };
        AppToast.error(id.error);
      } else return newDeck;
    }
  },
);

/**
 * Lets the learner choose a parent for a deck. Returns its full name, or no name for the top level. Returns
 * `undefined` if the learner closes the list.
 */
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
      excludedId: editingDeckId,
      offer: "topLevel",
    });
    if (!answer) return undefined;
    return { name: "deck" in answer ? answer.deck.name : undefined };
  },
);
