import { AppLogger } from "../../core/AppLogger";
import { isLoggedInProvider } from "../../core/net/AuthNotifier";
import type { Container } from "../../core/state/createContainer";
import { appClockProvider } from "./AppClock";
import { chargeMissedStudy } from "./chargeStudy";
import { createStudyEnergyGuard } from "./createStudyEnergyGuard";
import { clearProfile } from "./EnergyProfileNotifier";
import { studyEnergyGuardProvider } from "./studyEnergyGuardProvider";
import { syncFromServer, syncOnReturn } from "./syncFromServer";

/** Makes studying cost energy, and keeps energy, gems and experience in sync with the account. */
export function connectEconomy(container: Container) {
  studyEnergyGuardProvider.provide(createStudyEnergyGuard(container))(container);

  container
    .set(chargeMissedStudy)
    .catch((error) => AppLogger.warning("[Energy] Could not charge the answers from before a crash", error));

  let wasLoggedIn = container.get(isLoggedInProvider);
  container.sub(isLoggedInProvider, () => {
    const isLoggedIn = container.get(isLoggedInProvider);
    if (isLoggedIn === wasLoggedIn) return;
    wasLoggedIn = isLoggedIn;
    if (isLoggedIn) void container.set(syncFromServer);
    else container.set(clearProfile);
  });

  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState !== "visible") return;
    container.get(appClockProvider).onReturn();
    void container.set(syncOnReturn);
  });
  window.addEventListener("online", () => void container.set(syncFromServer));
}
