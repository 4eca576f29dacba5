import { AppLogger } from "../../core/AppLogger";
import type { Container } from "../../core/state/createContainer";
import { currentTabIndexProvider, gameTab } from "../../core/state/currentTabIndexProvider";
import { clockProvider } from "../../core/state/services";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { limitsTodayProvider } from "../schedule/limitsTodayProvider";
import { StudyLimitsNotifier } from "../schedule/StudyLimits";
import { chargeCard, rewardAnswer } from "./chargeStudy";
import { presentTracker } from "./DailyStudyTracker";
import { hasEnergy } from "./EnergyProfile";
import { presentProfile } from "./EnergyProfileNotifier";
import { shortageDialogs } from "./shortageDialogs";
import type { StudyEnergyGuard } from "./studyEnergyGuardProvider";

/**
 * Charges energy for each card, once a day, and grants experience for answers. Only the first card reads the
 * database, so that ratings do not wait for it.
 */
export function createStudyEnergyGuard(container: Container): StudyEnergyGuard {
  const { get, set } = container;
  const navigator = () => get(navigatorProvider);

  return {
    async checkBeforeStudy({ card, deckId, isExtra, hasMovedCards }) {
      const cardId = card.id;
      if (presentTracker(get).studiedCardIds.has(cardId)) return true;
      const limits = get(StudyLimitsNotifier);
      const study = { card, deckId, limits, now: get(clockProvider).now() };
      const limit = isExtra || hasMovedCards ? undefined : await get(limitsTodayProvider).reachedBy(study);
      if (limit) {
        AppLogger.warning(
          `[StudyEnergyGuard] 达到每日卡片上限，拦截学习: cardId=${cardId}, 上限=${limit.count}`,
        );
        const { showDailyQuotaDialog } = await shortageDialogs();
        const choice = await showDailyQuotaDialog(navigator(), limit);
        if (choice === "leave") navigator().back();
        if (choice === "games") {
          await navigator().backToHome();
          set(currentTabIndexProvider, gameTab);
        }
        return false;
      }
      if (!hasEnergy(presentProfile(get))) {
        AppLogger.warning(`[StudyEnergyGuard] 背卡能量不足(需要1点): cardId=${cardId}, 弹出补给弹窗`);
        const { showEnergyShortageDialog } = await shortageDialogs();
        const isRefilled = await showEnergyShortageDialog(navigator(), { isStudying: true });
        if (!isRefilled || !hasEnergy(presentProfile(get))) return false;
      }
      if (!set(chargeCard, cardId)) return false;
      if (!isExtra) get(limitsTodayProvider).count(card);
      return true;
    },

    awardAnswerXp: (answer) => set(rewardAnswer, answer),
  };
}
