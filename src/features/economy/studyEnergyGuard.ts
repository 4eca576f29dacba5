import type { CardId, DeckId } from "../../core/db/ids";
import { service } from "../../core/state/service";

/** Asked before each rating, and told after each answer that was stored. */
export interface StudyEnergyGuard {
  /** Whether the card may be studied. Where it may not, the guard has told the learner why. */
  checkBeforeStudy(card: { cardId: CardId; deckId?: DeckId }): Promise<boolean>;
  /** The result is the experience granted. `rating` is 1 to 4. */
  awardAnswerXp(answer: { cardId: CardId; answerMs: number; rating: number }): number;
}

/** Without energy and levels, study is free and earns nothing. */
export const studyEnergyGuardProvider = service<StudyEnergyGuard>("studyEnergyGuardProvider", () => ({
  checkBeforeStudy: async () => true,
  awardAnswerXp: () => 0,
}));
