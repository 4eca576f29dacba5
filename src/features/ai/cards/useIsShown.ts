import { useEffect, useRef } from "react";

/** For work that ends with another page: whether the one that began it is still in front of the learner. */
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
