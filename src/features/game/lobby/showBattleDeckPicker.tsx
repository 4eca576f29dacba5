import type { Container } from "../../../core/state/createContainer";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { type BattleDeck, battleDeckSelectionProvider } from "../match/battleDeckSelection";
import { BattleDeckPicker, battleDeckListProvider } from "./BattleDeckPicker";

/** Lets the learner choose a deck, and stores the choice. Returns `undefined` if the sheet is closed. */
export async function showBattleDeckPicker(container: Container): Promise<BattleDeck | undefined> {
  const { get, set } = container;
  set(battleDeckListProvider);
  const deck = await get(navigatorProvider).showSheet<BattleDeck>((close) => (
    <BattleDeckPicker selectedId={get(battleDeckSelectionProvider)?.id} onPick={close} />
  ));
  if (deck) set(battleDeckSelectionProvider, deck);
  return deck;
}
