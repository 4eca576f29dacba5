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

/** Takes the energy for a card that is studied for the first time today, and tells the account. */
export const bookCard = atom(null, (get, set, cardId: CardId): boolean => {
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

/** By the four answers. */
const xpOfRating: Readonly<Record<number, number>> = { 1: 1, 2: 2, 3: 3, 4: 5 };

/** Whoever answers faster has not read the card. */
const shortestAnswerMs = 1200;

interface PaidAnswer {
  cardId: CardId;
  answerMs: number;
  /** 1 to 4. */
  rating: number;
}

/** The result is the experience granted. */
export const bookAnswer = atom(null, (get, set, { cardId, answerMs, rating }: PaidAnswer): number => {
  if (answerMs < shortestAnswerMs) {
    AppLogger.info(`[StudyEnergyGuard] 作答过快判定无效，不产出XP: cardId=${cardId}, 耗时=${answerMs}ms`);
    return 0;
  }
  const gained = set(addTodayXp, { expected: xpOfRating[rating] ?? 1, cap: dailyXpCap(presentProfile(get)) });
  if (gained < 1) return gained;
  set(grantReward, { xp: gained, reason: "card_answer" });
  set(reportStudy, { date: economyDay(get), studyXp: gained });
  return gained;
});

/** So many are never lost at once: the review log then tells of days before these figures. */
const mostLost = 20;

/**
 * Each answer is on the disk at once, what it took and earned a moment later. Where the app was killed in between, the
 * review log knows of cards that nobody has booked. It is not asked for those beyond the day's goal: a game's answers
 * are among them, and take nothing.
 */
export const bookLostStudy = atom(null, async (get, set): Promise<void> => {
  await get(preferenceStoreProvider).mended;
  const clock = get(appClockProvider);
  // Reviews have the time of the phone's own clock.
  const ahead = get(clockProvider).now() - clock.now();
  const latest = await get(appDatabaseProvider).runSelect<PaidAnswer>(
    `SELECT cid AS cardId, time AS answerMs, ease AS rating FROM revlog
     WHERE id >= ? AND NOT is_extra ORDER BY id DESC LIMIT ${mostLost + 1}`,
    [startOfDay(economyDay(get)) + ahead],
  );
  const booked = cardsOfEverybodyToday(get);
  const known = latest.findIndex(({ cardId }) => booked.has(cardId));
  const lost = known < 0 ? latest : latest.slice(0, known);
  if (lost.length > mostLost) return;
  for (const answer of lost.reverse()) {
    if (!presentTracker(get).studiedCardIds.has(answer.cardId)) set(bookCard, answer.cardId);
    set(bookAnswer, answer);
  }
});
