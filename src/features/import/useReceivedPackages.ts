import { useEffect } from "react";
import { AppLogger } from "../../core/AppLogger";
import { useSetAtom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { offerPackage, preCheck } from "./importFlow";
import { deckImportPage } from "./pages";
import { texts } from "./texts";

interface Launch {
  files?: readonly FileSystemFileHandle[];
  targetURL?: string;
}

declare global {
  interface Window {
    /** Only where the installed app can be chosen to open files. */
    launchQueue?: {
      setConsumer(consumer: (launch: Launch) => void): void;
    };
  }
}

const shared = "shared-package";

/** What the share sheet gave to the service worker (`receivePackages`). */
async function takeSharedFile(): Promise<File | undefined> {
  const cache = await caches.open(shared);
  const response = await cache.match(`./${shared}`);
  const content = await response?.blob();
  await caches.delete(shared);
  return content && new File([content], decodeURIComponent(response?.headers.get("X-Name") ?? ""));
}

/** Imports packages that the phone's file manager or share sheet opens with the app. */
export function useReceivedPackages() {
  const navigator = useNavigator();
  const check = useSetAtom(preCheck);
  const offer = useSetAtom(offerPackage);
  useEffect(() => {
    async function receive(getFile: () => Promise<File | undefined>, take: (file: File) => unknown) {
      const file = await getFile().catch((error) => AppLogger.error("[Import] No file was received", error));
      if (!file) {
        AppToast.error(texts.fileLost);
        return;
      }
      if (navigator.getLayers().at(-1)?.page?.name !== deckImportPage.name)
        void navigator.push(deckImportPage);
      take(file);
    }
    window.launchQueue?.setConsumer(({ files: [handle] = [], targetURL }) => {
      if (handle) void receive(() => handle.getFile(), check);
      // A window that is only brought to the front may not get what was shared: then the learner hears of it.
      else if (targetURL?.endsWith(`/${shared}`)) void receive(takeSharedFile, offer);
    });
    if (new URLSearchParams(location.search).has(shared)) {
      history.replaceState(history.state, "", location.pathname);
      void receive(takeSharedFile, offer);
    }
  }, [navigator, check, offer]);
}
