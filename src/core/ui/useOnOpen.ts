import { useEffect, useRef } from "react";

/** Runs `begin` once, when the page opens. An effect would run again when the page above it closes. */
export function useOnOpen(begin: () => void) {
  const hasOpened = useRef(false);
  useEffect(() => {
    if (hasOpened.current) return;
    hasOpened.current = true;
    begin();
  });
}
