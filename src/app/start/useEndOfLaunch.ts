import { useLayoutEffect } from "react";

/** Removes the launch screen of `index.html` once there is something to see. */
export function useEndOfLaunch(isSeen = true) {
  useLayoutEffect(() => {
    if (isSeen) document.getElementById("launch")?.remove();
  }, [isSeen]);
}
