import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { useMode } from "../../../core/ui/navigator/useMode";

/** Shows the cards in the place of the fields, which are found again as they were scrolled. */
export function usePreview(scroller: RefObject<HTMLElement | null>) {
  const [isPreview, setPreview] = useState(false);
  /** Where the fields were scrolled to when the preview was opened. */
  const place = useRef(0);
  useLayoutEffect(() => {
    const page = scroller.current;
    if (!isPreview || !page) return undefined;
    page.scrollTop = 0;
    return () => {
      page.scrollTop = place.current;
    };
  }, [isPreview, scroller]);
  // The back button leads from the preview to the fields.
  useMode(isPreview, () => setPreview(false));
  return {
    isPreview,
    toggle() {
      if (!isPreview) place.current = scroller.current?.scrollTop ?? 0;
      setPreview(!isPreview);
    },
    close: () => setPreview(false),
  };
}
