import { AppLogger } from "../../../core/AppLogger";
import { appBuild, appVersion } from "../../../core/appVersion";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { type AppUpdateInfo, checkVersion } from "../../../core/net/contract/version";
import { atom } from "../../../core/state/atom";
import { preferenceStoreProvider } from "../../../core/state/services";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { installation } from "../../market/installLibrary";
import { AppUpdateDialog, type UpdateChoice } from "./AppUpdateDialog";
import { installUpdate } from "./installUpdate";
import { openUpdateLink } from "./openUpdateLink";
import { texts } from "./texts";

const ignoredKey = "app_update_ignored_build_number";

/** The message about a running check or update, otherwise `undefined`. */
const runningMessage = atom<Text | undefined>(undefined);
/** Whether the learner has asked for updates, and is waiting for the result. */
export const isUpdateAwaited = atom(false);
/** The build that the learner has postponed. The next start offers it again. */
const postponedBuild = atom(0);

/**
 * Offers a newer version, if there is one. Versions that the learner has skipped or postponed are only
 * offered again if the learner has asked for updates.
 *
 * @returns Whether a version was offered.
 */
const checkForUpdate = atom(null, async (get, set) => {
  const info = await get(apiClientProvider).call(
    checkVersion,
    { platform: "android", channel: "self_hosted", version: appVersion, build: appBuild },
    { isBackground: true },
  );
  // Read after the response, since the learner may have asked meanwhile.
  const isAwaited = get(isUpdateAwaited);
  if (!info.has_update) return false;
  const lastIgnoredBuild = Math.max(
    get(preferenceStoreProvider).getNumber(ignoredKey) ?? 0,
    get(postponedBuild),
  );
  const isIgnored = info.latest_build > 0 && info.latest_build <= lastIgnoredBuild;
  if (isIgnored && !isAwaited && !info.force_update) {
    AppLogger.info(`[AppUpdate] 版本 ${info.latest_version}(${info.latest_build}) 已被用户忽略，静默跳过`);
    return false;
  }
  const navigator = get(navigatorProvider);
  if (!isAwaited) await waitForHome(navigator);
  // The toast about the check would cover the buttons of the dialog.
  const toast = AppToast.current();
  if (toast?.text === texts.checking) AppToast.dismiss(toast.id);
  const choice = await ask(navigator, info);
  if (choice === "skip") get(preferenceStoreProvider).set(ignoredKey, info.latest_build);
  if (choice === "update") {
    set(runningMessage, texts.updating);
    await startUpdate(info, async () => {
      await waitForHome(navigator);
      // A restart would lose the download of a deck, which takes minutes on a slow network.
      while (get(installation)) {
        await new Promise((resolve) => setTimeout(resolve, 1000));
        await waitForHome(navigator);
      }
    });
  } else set(postponedBuild, info.latest_build);
  return true;
});

async function ask(navigator: Navigator, info: AppUpdateInfo): Promise<UpdateChoice | undefined> {
  for (;;) {
    const choice = await navigator.showDialog<UpdateChoice>(
      (close) => <AppUpdateDialog info={info} onChoose={close} />,
      { isFirm: info.force_update },
    );
    // The back button does not dismiss a forced update.
    if (choice || !info.force_update) return choice;
  }
}

/** Waits until only home is open, since the restart must not interrupt a card, a text or a recording. */
function waitForHome(navigator: Navigator): Promise<void> {
  const isFree = () => navigator.getLayers().every(({ kind }) => kind === "mode");
  if (isFree()) return Promise.resolve();
  return new Promise((resolve) => {
    const stop = navigator.subscribe(() => {
      if (!isFree()) return;
      stop();
      resolve();
    });
  });
}

async function startUpdate(info: AppUpdateInfo, untilFree: () => Promise<void>) {
  AppToast.info(texts.updating);
  const isOnItsWay = await installUpdate(untilFree).catch((error) => {
    AppLogger.warning("[AppUpdate] The new version could not be installed", error);
    return false;
  });
  // If the update cannot be installed, the learner can still study.
  if (!isOnItsWay && !openUpdateLink(info)) AppToast.error(texts.noWay);
}

/** Checks at the start, and when the app becomes visible again, since phones may keep it open for weeks. */
export const checkOnce = atom(null, async (get, set) => {
  if (get(runningMessage)) return;
  set(runningMessage, texts.checking);
  try {
    const hasShownResult = await set(checkForUpdate);
    if (!hasShownResult && get(isUpdateAwaited))
      AppToast.showSuccess(texts.newest(`${appVersion} (${appBuild})`));
  } catch (error) {
    AppLogger.info(`[AppUpdate] 检查更新失败: ${error}`);
    if (get(isUpdateAwaited)) AppToast.error(texts.checkFailed);
  }
  set(runningMessage, undefined);
  set(isUpdateAwaited, false);
});

/** Checks because the learner asked. A running check, which may take long, then shows its result to them. */
export const checkManually = atom(null, (get, set) => {
  set(isUpdateAwaited, true);
  AppToast.info(get(runningMessage) ?? texts.checking);
  return set(checkOnce);
});
