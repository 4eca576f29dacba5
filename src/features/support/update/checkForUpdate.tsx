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
import { AppUpdateDialog, type UpdateChoice } from "./AppUpdateDialog";
import { openUpdateLink } from "./openUpdateLink";
import { renewApp } from "./renewApp";
import { texts } from "./texts";

const ignoredKey = "app_update_ignored_build_number";

/** What the app is doing about a newer version just now, in words for the learner. */
const underWay = atom<Text | undefined>(undefined);
/** The learner has asked for newer versions, and has no answer yet. */
export const isUpdateAwaited = atom(false);
/** What the learner has put off; they are asked again at the next start. */
const putOff = atom(0);

/**
 * Tells of a newer version, if there is one. A learner who waits for it also hears of one that was skipped or put off.
 *
 * @returns Whether there was something to tell.
 */
const checkForUpdate = atom(null, async (get, set) => {
  const info = await get(apiClientProvider).call(
    checkVersion,
    { platform: "android", channel: "self_hosted", version: appVersion, build: appBuild },
    { isBackground: true },
  );
  // Perhaps only since the request was sent.
  const isAwaited = get(isUpdateAwaited);
  if (!info.has_update) return false;
  const ignored = Math.max(get(preferenceStoreProvider).getNumber(ignoredKey) ?? 0, get(putOff));
  const isKnown = info.latest_build > 0 && info.latest_build <= ignored;
  if (isKnown && !isAwaited && !info.force_update) {
    AppLogger.info(`[AppUpdate] 版本 ${info.latest_version}(${info.latest_build}) 已被用户忽略，静默跳过`);
    return false;
  }
  const navigator = get(navigatorProvider);
  if (!isAwaited) await homeIsFree(navigator);
  // That it was looking would be said across the buttons.
  const said = AppToast.current();
  if (said?.text === texts.checking) AppToast.dismiss(said.id);
  const choice = await ask(navigator, info);
  if (choice === "skip") get(preferenceStoreProvider).set(ignoredKey, info.latest_build);
  if (choice === "update") {
    set(underWay, texts.updating);
    await startUpdate(info);
  } else set(putOff, info.latest_build);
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
  if (get(underWay)) return;
  set(underWay, texts.checking);
  try {
    const hasTold = await set(checkForUpdate);
    if (!hasTold && get(isUpdateAwaited)) AppToast.showSuccess(texts.newest(`${appVersion} (${appBuild})`));
  } catch (error) {
    AppLogger.info(`[AppUpdate] 检查更新失败: ${error}`);
    if (get(isUpdateAwaited)) AppToast.error(texts.checkFailed);
  }
  set(underWay, undefined);
  set(isUpdateAwaited, false);
});

/** The app may be asking already, which takes long on a weak network. Then that answer is the learner's, too. */
export const checkManually = atom(null, (get, set) => {
  set(isUpdateAwaited, true);
  AppToast.info(get(underWay) ?? texts.checking);
  return set(checkOnce);
});
