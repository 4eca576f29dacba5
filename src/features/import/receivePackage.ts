import { AppLogger } from "../../core/AppLogger";
import { atom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { offerPackage, preCheck } from "./importFlow";
import { deckImportPage } from "./pages";
import { sharedPackage } from "./sharedPackage";
import { texts } from "./texts";

/** Returns the file that the share sheet has given to the service worker (`receivePackages`). */
async function takeSharedFile(): Promise<File | undefined> {
  const cache = await caches.open(sharedPackage);
  const response = await cache.match(`./${sharedPackage}`);
  const content = await response?.blob();
  await caches.delete(sharedPackage);
  return content && new File([content], decodeURIComponent(response?.headers.get("X-Name") ?? ""));
}

/** Opens the import page with a file that was opened with the app (`handle`), or else from the share sheet. */
export const receivePackage = atom(null, async (get, set, handle?: FileSystemFileHandle) => {
  const file = await (handle ? handle.getFile() : takeSharedFile()).catch((error) =>
    AppLogger.error("[Import] The received file cannot be read", error),
  );
  if (!file) {
    AppToast.error(texts.fileLost);
    return;
  }
  const navigator = get(navigatorProvider);
  if (navigator.getLayers().at(-1)?.page?.name !== deckImportPage.name) void navigator.push(deckImportPage);
  set(handle ? preCheck : offerPackage, file);
});
