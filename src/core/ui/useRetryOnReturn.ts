import { useEffect, useRef } from "react";

/** Retries a failed request when the network is back, and when the learner returns to the page. */
export function useRetryOnReturn(hasFailed: boolean, retry: () => void) {
  const hadFailed = useRef(false);
  useEffect(() => {
    // The effect also runs when the page reappears. A new failure is not retried at once.
    if (hasFailed && hadFailed.current) retry();
    hadFailed.current = hasFailed;
    if (!hasFailed) return undefined;
    const onOnline = () => retry();
    window.addEventListener("online", onOnline);
    return () => window.removeEventListener("online", onOnline);
  }, [hasFailed, retry]);
}
