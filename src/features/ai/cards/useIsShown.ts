import { useEffect, useRef } from "react";

/** Whether the page is on screen, not closed or covered. For work that opens another page at its end. */
export function useIsShown() {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return isShown;
}
