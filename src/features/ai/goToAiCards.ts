import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { aiSmartCardPage } from "./pages";
import { readyForAi } from "./readyForAi";
import { texts } from "./texts";

/** Opens the page that makes cards with AI, after a login if needed. Returns whether any cards were saved. */
export const goToAiCards = atom(null, async (get, set, { deckId }: { deckId?: DeckId } = {}) => {
  if (!(await set(readyForAi, texts.cardsNeedLogin))) return false;
  return (await get(navigatorProvider).push(aiSmartCardPage, { deckId })) ?? false;
});
