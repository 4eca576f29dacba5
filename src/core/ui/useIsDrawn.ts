import { startTransition, useEffect, useState } from "react";

/** False until the first picture of a component is on screen: what nobody sees yet can wait for that. */
export function useIsDrawn(hasContent = true): boolean {
  const [isDrawn, setDrawn] = useState(false);
  useEffect(() => {
    if (hasContent) startTransition(() => setDrawn(true));
  }, [hasContent]);
  return isDrawn;
}
