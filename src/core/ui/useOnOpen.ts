import { useEffect, useRef } from "react";

/** Begins something when a page opens. Effects run again when it comes back from under another one; this does not. */
export function useOnOpen(begin: () => void) {
  const hasOpened = useRef(false);
  useEffect(() => {
    if (hasOpened.current) return;
    hasOpened.current = true;
    begin();
  });
}
