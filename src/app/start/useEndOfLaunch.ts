import { useLayoutEffect } from "react";

/** The launch picture of index.html stays until a screen says that there is something to see. */
export function useEndOfLaunch(isSeen = true) {
  useLayoutEffect(() => {
    if (isSeen) document.getElementById("launch")?.remove();
  }, [isSeen]);
}
