import { AppLogger } from "../../../core/AppLogger";
import { appBuild, appVersion } from "../../../core/appVersion";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { type AppUpdateInfo, checkVersion } from "../../../core/net/contract/version";
import { atom } from "../../../core/state/atom";
import { preferenceStoreProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { AppUpdateDialog, type UpdateChoice } from "./AppUpdateDialog";
import { openUpdateLink } from "./openUpdateLink";
import { renewApp } from "./renewApp";
import { texts } from "./texts";

const ignoredKey = "app_update_ignored_build_number";

/** The check that the app does by itself. */
const running = atom(false);
/** What the learner has put off; they are asked again at the next start. */
const putOff = atom(0);

/**
 * Tells of a newer version, if there is one. By hand, also of one that was skipped or put off.
 *
 * @returns Whether there was something to tell.
 */
const checkForUpdate = atom(null, async (get, set, { isManual }: { isManual: boolean }) => {
  const info = await get(apiClientProvider).call(
    checkVersion,
    { platform: "android", channel: "self_hosted", version: appVersion, build: appBuild },
    { isBackground: !isManual },
  );
  if (!info.has_update) return false;
  const ignored = Math.max(get(preferenceStoreProvider).getNumber(ignoredKey) ?? 0, get(putOff));
  const isKnown = info.latest_build > 0 && info.latest_build <= ignored;
  if (isKnown && !isManual && !info.force_update) {
    AppLogger.info(`[AppUpdate] 版本 ${info.latest_version}(${info.latest_build}) 已被用户忽略，静默跳过`);
    return false;
  }
  const navigator = get(navigatorProvider);
  if (!isManual) await homeIsFree(navigator);
  // That it was looking would be said across the buttons.
  const said = AppToast.current();
  if (said?.text === texts.checking) AppToast.dismiss(said.id);
  const choice = await ask(navigator, info);
  if (choice === "skip") get(preferenceStoreProvider).set(ignoredKey, info.latest_build);
  if (choice === "update") await startUpdate(info);
  else set(putOff, info.latest_build);
  return true;
});

async function ask(navigator: Navigator, info: AppUpdateInfo): Promise<UpdateChoice | undefined> {
  for (;;) {
    const choice = await navigator.showDialog<UpdateChoice>(
      (close) => <AppUpdateDialog info={info} onChoose={close} />,
      { isFirm: info.force_update },
    );
    // The back button is no answer to one that has to be.
    if (choice || !info.force_update) return choice;
  }
}

/** The app begins anew: nobody may be in the middle of a card, a text or a recording. */
function homeIsFree(navigator: Navigator): Promise<void> {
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

async function startUpdate(info: AppUpdateInfo) {
  AppToast.info(texts.updating);
  const isOnItsWay = await renewApp().catch((error) => {
    AppLogger.warning("[AppUpdate] The new version did not come", error);
    return false;
  });
  // Nobody is kept from their cards by an update that cannot be had.
  if (!isOnItsWay && !openUpdateLink(info)) AppToast.error(texts.noWay);
}

/** At the start, and when the app comes back into view: phones may keep it open for weeks. */
export const checkOnce = atom(null, async (get, set) => {
  if (get(running)) return;
  set(running, true);
  await set(checkForUpdate, { isManual: false }).catch((error) =>
    AppLogger.info(`[AppUpdate] 检查更新失败: ${error}`),
  );
  set(running, false);
});

export const checkManually = atom(null, async (get, set) => {
  if (get(running)) return;
  AppToast.info(texts.checking);
  try {
    if (!(await set(checkForUpdate, { isManual: true })))
      AppToast.showSuccess(texts.newest(`${appVersion} (${appBuild})`));
  } catch (error) {
    AppLogger.warning("[AppUpdate] 手动检查更新异常", error);
    AppToast.error(texts.checkFailed);
  }
});
