import { AppLogger } from "../../core/AppLogger";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { CardId } from "../../core/db/ids";
import { cardEnergyPrice } from "../../core/net/contract/prices";
import { atom } from "../../core/state/atom";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { startOfDay } from "../../core/text/days";
import { AppToast } from "../../core/ui/AppToast";
import { appClockProvider } from "./AppClock";
import { addTodayXp, cardsOfEverybodyToday, presentTracker, recordCardStudied } from "./DailyStudyTracker";
import { dailyXpCap } from "./EnergyProfile";
import { presentProfile, spendEnergy } from "./EnergyProfileNotifier";
import { economyDay } from "./economyDay";
import { grantReward } from "./grantReward";
import { reportStudy } from "./studyReports";
import { texts } from "./texts";

const cardsToMilestone = 10;

/**
 * Charges the energy for a card that is studied for the first time today, and reports it to the server.
 * Returns false if there is too little.
 */
export const chargeCard = atom(null, (get, set, cardId: CardId): boolean => {
  if (!set(spendEnergy, `card_study_card_${cardId}`)) return false;
  const isNew = set(recordCardStudied, cardId);
  const count = presentTracker(get).studiedCardIds.size;
  const isMilestone = isNew && count % cardsToMilestone === 0;
  if (isMilestone) {
    set(grantReward, { energy: 1, reason: "study_milestone_10_cards" });
    AppToast.info(texts.milestone(count));
  }
  const energyConsumed = presentProfile(get).energyUnlimited || isMilestone ? 0 : cardEnergyPrice;
  set(reportStudy, { date: economyDay(get), studyCount: 1, energyConsumed });
  return true;
});

const xpOfRating: Readonly<Record<number, number>> = { 1: 1, 2: 2, 3: 3, 4: 5 };

/** Faster answers earn no experience, since nobody can have read the card. */
const minAnswerMs = 1200;

interface PaidAnswer {
  cardId: CardId;
  answerMs: number;
  /** 1 to 4. */
  rating: number;
}

/** Returns the experience that was granted. */
export const rewardAnswer = atom(null, (get, set, { cardId, answerMs, rating }: PaidAnswer): number => {
  if (answerMs < minAnswerMs) {
    AppLogger.info(`[StudyEnergyGuard] 作答过快判定无效，不产出XP: cardId=${cardId}, 耗时=${answerMs}ms`);
    return 0;
  }
  const xp = set(addTodayXp, { expected: xpOfRating[rating] ?? 1, cap: dailyXpCap(presentProfile(get)) });
  if (xp < 1) return xp;
  set(grantReward, { xp, reason: "card_answer" });
  set(reportStudy, { date: economyDay(get), studyXp: xp });
  return xp;
});

/** A crash loses fewer answers. If more seem uncharged, the record of charged cards itself was lost. */
const maxLost = 20;

/**
 * Charges answers that a crash has kept from being charged: each answer is stored at once, but its energy and
 * experience a moment later. Extra study is left out, since it includes games, which are free.
 */
export const chargeMissedStudy = atom(null, async (get, set): Promise<void> => {
  await get(preferenceStoreProvider).repaired;
  // Reviews are stored with the time of the phone's own clock. Some may be in the future, if it was wrong.
  const phoneNow = get(clockProvider).now();
  const phoneAheadMs = phoneNow - get(appClockProvider).now();
  const latestAnswers = await get(appDatabaseProvider).runSelect<PaidAnswer>(
    `SELECT cid AS cardId, time AS answerMs, ease AS rating FROM revlog
     WHERE id >= ? AND id <= ? AND NOT is_extra ORDER BY id DESC LIMIT ${maxLost + 1}`,
    [startOfDay(economyDay(get)) + phoneAheadMs, phoneNow],
  );
  const chargedCards = cardsOfEverybodyToday(get);
  const lastCharged = latestAnswers.findIndex(({ cardId }) => chargedCards.has(cardId));
  const missedAnswers = lastCharged < 0 ? latestAnswers : latestAnswers.slice(0, lastCharged);
  if (missedAnswers.length > maxLost) return;
  for (const answer of missedAnswers.reverse()) {
    if (!presentTracker(get).studiedCardIds.has(answer.cardId)) set(chargeCard, answer.cardId);
    set(rewardAnswer, answer);
  }
});
