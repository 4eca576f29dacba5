import { AppLogger } from "../core/AppLogger";
import { keepSpareRoom } from "../core/db/engine/spareRoom";
import type { Container } from "../core/state/createContainer";
import { adviseHomeScreen } from "./start/homeScreenAdvice";

async function followReminder(container: Container) {
  const { connectReminder } = await import("../features/reminder/studyReminder");
  connectReminder(container);
}

async function completeDecks(container: Container) {
  const { keepCovers } = await import("../features/market/keepCovers");
  await container.set(keepCovers);
}

/** Phones may keep the app open for weeks. */
async function lookForUpdates(container: Container) {
  const { checkOnce } = await import("../features/support/update/checkForUpdate");
  const check = () => document.visibilityState === "visible" && container.set(checkOnce);
  document.addEventListener("visibilitychange", check);
  check();
}

/** What is done once in every start, as soon as home stands. Most of it waits until nobody waits for home any more. */
export function beginOnHome(container: Container) {
  // Otherwise the browser may clear the whole collection when the device runs short of space.
  navigator.storage.persist().catch(() => {});
  container.set(adviseHomeScreen);
  setTimeout(() => {
    void followReminder(container);
    void lookForUpdates(container);
    void completeDecks(container);
    keepSpareRoom().catch((error) => AppLogger.warning("[Storage] No room is kept for deleting", error));
  }, 3000);
}
