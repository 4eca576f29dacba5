import { AppLogger } from "../../../core/AppLogger";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { CardId } from "../../../core/db/ids";
import { atom } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { studyEnergyGuardProvider } from "../../economy/studyEnergyGuardProvider";
import type { Rating } from "../../schedule/Rating";
import { submitReview } from "../../schedule/submitReview";
import { answerClockProvider } from "./answerClockProvider";
import { answerFeedbackProvider } from "./answerFeedbackProvider";
import { buryCards, currentItem, isRated, isRecorded, recordRating } from "./DailyCardSessionState";
import type { StudySession } from "./dailyCardSession";
import { texts } from "./texts";

/** The control that was used for a rating. */
export type AnswerFeedbackSource = "bottomBar" | "fanMenu" | "swipe" | "choiceTap" | "typeAnswer";

export interface CardAnswer {
  rating: Rating;
  source: AnswerFeedbackSource;
  /** Whether a picked choice or a typed answer was right. */
  isCorrect?: boolean;
  /** The card that the learner saw. The next one may be current before it is drawn, and must not be rated. */
  cardId?: CardId;
  /** Called once the learner may study the card, before the rating is stored. */
  onAllowed?: () => void;
}

/**
 * Rates the current card. Returns whether the rating is valid, so that the page can move on. If not, the
 * learner may not study, or storing the rating has failed, which shows an error.
 */
export const rateCard = atom(
  null,
  async (
    get,
    set,
    session: StudySession,
    { rating, source, isCorrect, cardId: shownCardId, onAllowed }: CardAnswer,
  ): Promise<boolean> => {
    const before = get(session.state);
    const item = currentItem(before);
    // `isRating` is set before the first `await`, so that a second tap is ignored.
    if (!item || get(session.isRating) || isRated(before)) return false;
    const cardId = item.card.id;
    if (shownCardId !== undefined && shownCardId !== cardId) return false;
    // The learner may have put the phone aside with the card on screen.
    const answerMs = Math.min(
      Math.max(0, Math.round(get(answerClockProvider).now() - before.shownAt)),
      Math.max(1, item.options.maxTaken) * 1000,
    );
    set(session.isRating, true);
    try {
      const energy = get(studyEnergyGuardProvider);
      const isStored = isRecorded(before);
      const isExtra = before.extended !== undefined;
      const hasMovedCards = before.moved.size > 0;
      const study = { card: item.card, deckId: before.deckId, isExtra, hasMovedCards };
      if (isStored && !(await energy.checkBeforeStudy(study))) return false;
      onAllowed?.();
      const { options } = item;
      const review = { cardId, rating, answerMs, isExtra, options, now: get(clockProvider).now() };
      const storing = isStored ? submitReview(get(appDatabaseProvider), review) : undefined;
      // Feedback starts while the review is being stored.
      get(answerFeedbackProvider).trigger({ rating, isCorrect });
      let comesAgainAt: number | undefined;
      if (storing) {
        const outcome = await storing;
        if (!outcome.ok) {
          AppToast.error(outcome.error);
          return false;
        }
        const { leech, nextStepAt, buried } = outcome.value;
        comesAgainAt = nextStepAt;
        if (buried.length > 0) set(session.state, buryCards(buried));
        if (leech) AppToast.info(texts[leech]);
        set(session.reportReview);
      }
      set(session.state, recordRating(cardId, rating, comesAgainAt));
      AppLogger.debug(`[Study] Card ${cardId} rated ${rating} by ${source} after ${answerMs} ms`);
      if (isStored) energy.awardAnswerXp({ cardId, answerMs, rating });
      return true;
    } finally {
      set(session.isRating, false);
    }
  },
);
