import type { DeckId } from "../../../core/db/ids";
import { aiPrices } from "../../../core/net/contract/prices";
import { atom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { showAiFailure } from "../explainAiFailure";
import { readyForAi } from "../readyForAi";
import { texts as aiTexts } from "../texts";
import { type Generation, generateDrafts } from "./generateDrafts";
import { cardPlanProvider, scenesProvider } from "./scenarios";
import { texts } from "./texts";

interface GenerationRequest extends Partial<Pick<Generation, "isMore" | "chunkIds">> {
  /** The deck for the cards, if known. */
  readonly deckId?: DeckId;
  readonly source: string;
  readonly count: number;
}

/** Makes cards for a tapped button. Returns false if there are none, after the learner has been told why. */
export const startGeneration = atom(null, async (get, set, request: GenerationRequest): Promise<boolean> => {
  if (!(await set(readyForAi, aiTexts.cardsNeedLogin))) return false;
  if (!get(cardPlanProvider)) await set(scenesProvider);
  const plan = get(cardPlanProvider);
  if (!plan) {
    AppToast.error(texts.noScenes);
    return false;
  }
  for (;;) {
    try {
      const count = await set(generateDrafts, { ...request, plan });
      if (count === undefined) AppToast.info(texts.cancelled);
      if (count === 0) AppToast.warning(texts.madeNothing);
      return !!count;
    } catch (error) {
      if (!(await set(showAiFailure, error, aiPrices.cards))) return false;
    }
  }
});
