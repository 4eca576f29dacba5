import { useEffect, useRef } from "react";

/** What could not be fetched is tried again when the network is back, and when somebody comes back to the page. */
export function useRetryOnReturn(hasFailed: boolean, retry: () => void) {
  const hadFailed = useRef(false);
  useEffect(() => {
    // The effect also runs when the page is shown again. A failure that is only just there waits.
    if (hasFailed && hadFailed.current) retry();
    hadFailed.current = hasFailed;
    if (!hasFailed) return undefined;
    const onOnline = () => retry();
    window.addEventListener("online", onOnline);
    return () => window.removeEventListener("online", onOnline);
  }, [hasFailed, retry]);
}
