import type { AnkiCard } from "../../core/db/AnkiCard";
import type { CardId, DeckId } from "../../core/db/ids";
import { service } from "../../core/state/service";

interface GuardedCard {
  card: Pick<AnkiCard, "id" | "did" | "queue">;
  /** Of the session; none when all decks are studied together. */
  deckId?: DeckId;
  /** Beyond the day's goal, as in extra study: no limit holds. */
  isExtra: boolean;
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
