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
import { currentItem, isRated, isRecorded, noteRating, postponeCards } from "./DailyCardSessionState";
import type { StudySession } from "./dailyCardSession";
import { texts } from "./texts";

/** Which control gave a rating. */
export type AnswerFeedbackSource = "bottomBar" | "fanMenu" | "swipe" | "choiceTap" | "typeAnswer";

export interface CardAnswer {
  rating: Rating;
  source: AnswerFeedbackSource;
  /** For a choice that was picked or an answer that was typed: whether it was right. */
  isCorrect?: boolean;
  /** What the learner saw. The next card may be in hand a moment before it is drawn, and is not rated by mistake. */
  cardId?: CardId;
}

/**
 * Rates the card on screen, whatever the rating came from. The result says whether the card has its rating now, and
 * the page may move on. Otherwise it stays: the learner may not study it, or it could not be stored and says so.
 */
export const rateCard = atom(
  null,
  async (
    get,
    set,
    session: StudySession,
    { rating, source, isCorrect, cardId: seen }: CardAnswer,
  ): Promise<boolean> => {
    const before = get(session.state);
    const item = currentItem(before);
    // Taken before anything is waited for: a second tap finds the card busy.
    if (!item || get(session.isRating) || isRated(before)) return false;
    const cardId = item.card.id;
    if (seen !== undefined && seen !== cardId) return false;
    // Whoever puts the phone aside with a card on screen has not studied all that time.
    const answerMs = Math.min(
      Math.max(0, Math.round(get(answerClockProvider).now() - before.shownAt)),
      Math.max(1, item.options.maxTaken) * 1000,
    );
    set(session.isRating, true);
    try {
      const energy = get(studyEnergyGuardProvider);
      const isStored = isRecorded(before);
      const isExtra = before.extended !== undefined;
      const guarded = { card: item.card, deckId: before.deckId, isExtra };
      if (isStored && !(await energy.checkBeforeStudy(guarded))) return false;
      const { options } = item;
      const answered = { cardId, rating, answerMs, isExtra, options, now: get(clockProvider).now() };
      const storing = isStored ? submitReview(get(appDatabaseProvider), answered) : undefined;
      // Felt and heard while it is written.
      get(answerFeedbackProvider).trigger({ rating, isCorrect });
      let comesAgainAt: number | undefined;
      if (storing) {
        const outcome = await storing;
        if (!outcome.ok) {
          AppToast.error(outcome.error);
          return false;
        }
        const { leech, nextStepAt, postponed } = outcome.value;
        comesAgainAt = nextStepAt;
        if (postponed.length > 0) set(session.state, postponeCards(postponed));
        if (leech) AppToast.info(texts[leech]);
        set(session.noteReview);
      }
      set(session.state, noteRating(cardId, rating, comesAgainAt));
      AppLogger.debug(`[Study] Card ${cardId} rated ${rating} by ${source} after ${answerMs} ms`);
      if (isStored) energy.awardAnswerXp({ cardId, answerMs, rating });
      return true;
    } finally {
      set(session.isRating, false);
    }
  },
);
