import { useEffect } from "react";
import { useStore } from "../../core/state/atom";
import { sharedPackage } from "./sharedPackage";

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

/** Imports packages that the phone's file manager or share sheet opens with the app. */
export function useReceivedPackages() {
  const container = useStore();
  useEffect(() => {
    // Most starts bring none.
    async function receive(handle?: FileSystemFileHandle) {
      const { receivePackage } = await import("./receivePackage");
      await container.set(receivePackage, handle);
    }
    window.launchQueue?.setConsumer(({ files: [handle] = [], targetURL }) => {
      // A window that is only brought to the front may not get what was shared: then the learner hears of it.
      if (handle || targetURL?.endsWith(`/${sharedPackage}`)) void receive(handle);
    });
    if (new URLSearchParams(location.search).has(sharedPackage)) {
      history.replaceState(history.state, "", location.pathname);
      void receive();
    }
  }, [container]);
}
