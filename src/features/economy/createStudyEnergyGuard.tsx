import { AppLogger } from "../../core/AppLogger";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { Container } from "../../core/state/createContainer";
import { currentTabIndexProvider, gameTab } from "../../core/state/currentTabIndexProvider";
import { clockProvider } from "../../core/state/services";
import { AppToast } from "../../core/ui/AppToast";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { reachedLimit } from "../schedule/reachedLimit";
import { StudyLimitsNotifier } from "../schedule/StudyLimits";
import { appClockProvider } from "./AppClock";
import { showDailyQuotaDialog } from "./DailyQuotaDialog";
import { addTodayXp, presentTracker, recordCardStudied } from "./DailyStudyTracker";
import { dailyXpCap, hasEnergy } from "./EnergyProfile";
import { grantReward, presentProfile, spendEnergy } from "./EnergyProfileNotifier";
import { showEnergyShortageDialog } from "./EnergyShortageDialog";
import type { StudyEnergyGuard } from "./studyEnergyGuard";
import { reportStudy } from "./studyReports";
import { texts } from "./texts";

/** By the four answers. */
const xpOfRating: Readonly<Record<number, number>> = { 1: 1, 2: 2, 3: 3, 4: 5 };

/** Whoever answers faster has not read the card. */
const shortestAnswerMs = 1200;

const cardsToMilestone = 10;

/** Lets a card be studied for a point of energy, once a day, and pays experience for answers. What that takes is in memory. */
export function createStudyEnergyGuard(container: Container): StudyEnergyGuard {
  const { get, set } = container;
  const present = () => set(presentProfile);
  const navigator = () => get(navigatorProvider);

  return {
    async checkBeforeStudy({ card, deckId, isExtra }) {
      const cardId = card.id;
      if (set(presentTracker).studiedCardIds.has(cardId)) return true;
      const limits = get(StudyLimitsNotifier);
      const study = { card, deckId, limits, now: get(clockProvider).now() };
      const limit = isExtra ? undefined : await reachedLimit(get(appDatabaseProvider), study);
      if (limit) {
        AppLogger.warning(
          `[StudyEnergyGuard] 达到每日卡片上限，拦截学习: cardId=${cardId}, 上限=${limit.count}`,
        );
        const wayOn = await showDailyQuotaDialog(navigator(), limit);
        if (wayOn === "leave") navigator().back();
        if (wayOn === "games") {
          navigator().backToHome();
          set(currentTabIndexProvider, gameTab);
        }
        return false;
      }
      if (!hasEnergy(present())) {
        AppLogger.warning(`[StudyEnergyGuard] 背卡能量不足(需要1点): cardId=${cardId}, 弹出补给弹窗`);
        const isRefilled = await showEnergyShortageDialog(navigator(), { isStudying: true });
        if (!isRefilled || !hasEnergy(present())) return false;
      }
      if (!set(spendEnergy, `card_study_card_${cardId}`)) return false;
      const isNew = set(recordCardStudied, cardId);
      const count = set(presentTracker).studiedCardIds.size;
      const isMilestone = isNew && count % cardsToMilestone === 0;
      if (isMilestone) {
        set(grantReward, { energy: 1, reason: "study_milestone_10_cards" });
        AppToast.info(texts.milestone(count));
      }
      const energyConsumed = present().energyUnlimited || isMilestone ? 0 : 1;
      set(reportStudy, { date: get(appClockProvider).today(), studyCount: 1, energyConsumed });
      return true;
    },

    awardAnswerXp({ cardId, answerMs, rating }) {
      if (answerMs < shortestAnswerMs) {
        AppLogger.info(`[StudyEnergyGuard] 作答过快判定无效，不产出XP: cardId=${cardId}, 耗时=${answerMs}ms`);
        return 0;
      }
      const gained = set(addTodayXp, { expected: xpOfRating[rating] ?? 1, cap: dailyXpCap(present()) });
      if (gained < 1) return gained;
      set(grantReward, { xp: gained, reason: "card_answer" });
      set(reportStudy, { date: get(appClockProvider).today(), studyXp: gained });
      return gained;
    },
  };
}
