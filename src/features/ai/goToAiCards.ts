import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { aiSmartCardPage } from "./pages";
import { readyForAi } from "./readyForAi";
import { texts } from "./texts";

/** Every way to the cards that AI makes. True when some were saved. */
export const goToAiCards = atom(null, async (get, set, { deckId }: { deckId?: DeckId } = {}) => {
  if (!(await set(readyForAi, texts.cardsNeedLogin))) return false;
  return (await get(navigatorProvider).push(aiSmartCardPage, { deckId })) ?? false;
});
