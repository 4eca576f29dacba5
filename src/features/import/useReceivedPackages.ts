import { useEffect } from "react";
import { useStore } from "../../core/state/atom";
import { sharedPackage } from "./sharedPackage";

interface Launch {
  files?: readonly FileSystemFileHandle[];
  targetURL?: string;
}

declare global {
  interface Window {
    /** Only exists where an installed app can open files. */
    launchQueue?: {
      setConsumer(consumer: (launch: Launch) => void): void;
    };
  }
}

/** Imports packages that the learner opens with the app in a file manager or a share sheet. */
export function useReceivedPackages() {
  const container = useStore();
  useEffect(() => {
    // Loaded on demand, because most starts have no package.
    async function receive(handle?: FileSystemFileHandle) {
      const { receivePackage } = await import("./receivePackage");
      await container.set(receivePackage, handle);
    }
    window.launchQueue?.setConsumer(({ files: [handle] = [], targetURL }) => {
      // If the app was already open, the shared file may be missing. The learner then sees an error.
      if (handle || targetURL?.endsWith(`/${sharedPackage}`)) void receive(handle);
    });
    if (new URLSearchParams(location.search).has(sharedPackage)) {
      history.replaceState(history.state, "", location.pathname);
      void receive();
    }
  }, [container]);
}
