import { startTransition, useEffect, useState } from "react";

/**
 * Returns false until the component has been drawn. Content that is not visible at first can wait for that.
 */
export function useIsDrawn(hasContent = true): boolean {
  const [isDrawn, setDrawn] = useState(false);
  useEffect(() => {
    if (hasContent) startTransition(() => setDrawn(true));
  }, [hasContent]);
  return isDrawn;
}
