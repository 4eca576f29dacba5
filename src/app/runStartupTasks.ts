import { AppLogger } from "../core/AppLogger";
import { reserveSpace } from "../core/db/engine/reservedSpace";
import type { Container } from "../core/state/createContainer";
import { adviseHomeScreen } from "./start/homeScreenAdvice";

async function startReminders(container: Container) {
  const { connectReminder } = await import("../features/reminder/studyReminder");
  connectReminder(container);
}

async function downloadMissingCovers(container: Container) {
  const { keepCovers } = await import("../features/market/keepCovers");
  await container.set(keepCovers);
}

/** Checks whenever the app becomes visible, since phones may keep it open for weeks. */
async function checkForUpdates(container: Container) {
  const { checkOnce } = await import("../features/support/update/checkForUpdate");
  const check = () => document.visibilityState === "visible" && container.set(checkOnce);
  document.addEventListener("visibilitychange", check);
  check();
}

/** Runs once per start, when home opens. Most tasks wait for three seconds, to keep home responsive. */
export function runStartupTasks(container: Container) {
  // Otherwise the browser may delete the whole collection when the device runs out of space.
  navigator.storage.persist().catch(() => {});
  container.set(adviseHomeScreen);
  setTimeout(() => {
    void startReminders(container);
    void checkForUpdates(container);
    void downloadMissingCovers(container);
    reserveSpace().catch((error) =>
      AppLogger.warning("[Storage] Could not reserve disk space for deletions", error),
    );
  }, 3000);
}
