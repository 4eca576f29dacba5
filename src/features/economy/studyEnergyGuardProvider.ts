import type { AnkiCard } from "../../core/db/AnkiCard";
import type { CardId, DeckId } from "../../core/db/ids";
import { service } from "../../core/state/service";

interface GuardedCard {
  card: Pick<AnkiCard, "id" | "did" | "queue">;
  /** The deck of the session. `undefined` if all decks are studied together. */
  deckId?: DeckId;
  /** Whether it is extra study beyond the day's goal, where no limits apply. */
  isExtra: boolean;
  /**
   * Whether cards were moved during the session. They count towards the limits of their new decks, but take no
   * place from the cards that the session has selected there.
   */
  hasMovedCards?: boolean;
}

/** Called before each rating, and after each answer that was stored. */
export interface StudyEnergyGuard {
  /** Returns whether the card may be studied. If not, the guard has told the learner why. */
  checkBeforeStudy(card: GuardedCard): Promise<boolean>;
  /** Returns the experience that was granted. `rating` is 1 to 4. */
  awardAnswerXp(answer: { cardId: CardId; answerMs: number; rating: number }): number;
}

/** Without another guard, studying is free and earns nothing. */
export const studyEnergyGuardProvider = service<StudyEnergyGuard>("studyEnergyGuardProvider", () => ({
  checkBeforeStudy: async () => true,
  awardAnswerXp: () => 0,
}));
