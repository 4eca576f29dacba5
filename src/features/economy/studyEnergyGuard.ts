import type { CardId, DeckId } from "../../core/db/ids";
import { service } from "../../core/state/service";

export interface GuardedCard {
  cardId: CardId;
  /** Of the session; none when all decks are studied together. */
  deckId?: DeckId;
  /** Whether the day's limits hold for it. They don't for cards in their learning steps, nor in extra study. */
  isLimited: boolean;
}

/** Asked before each rating, and told after each answer that was stored. */
export interface StudyEnergyGuard {
  /** Whether the card may be studied. Where it may not, the guard has told the learner why. */
  checkBeforeStudy(card: GuardedCard): Promise<boolean>;
  /** The result is the experience granted. `rating` is 1 to 4. */
  awardAnswerXp(answer: { cardId: CardId; answerMs: number; rating: number }): number;
}

/** Unless the app puts a guard in, study is free and earns nothing. */
export const studyEnergyGuardProvider = service<StudyEnergyGuard>("studyEnergyGuardProvider", () => ({
  checkBeforeStudy: async () => true,
  awardAnswerXp: () => 0,
}));
