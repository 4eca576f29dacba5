import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { useBackHandler } from "../../../core/ui/navigator/useBackHandler";

/** Toggles between the fields and a preview of the cards. Restores the scroll position of the fields. */
export function usePreview(scroller: RefObject<HTMLElement | null>) {
  const [isPreview, setPreview] = useState(false);
  /** The scroll position of the fields when the preview was opened. */
  const place = useRef(0);
  useLayoutEffect(() => {
    const page = scroller.current;
    if (!isPreview || !page) return undefined;
    page.scrollTop = 0;
    return () => {
      page.scrollTop = place.current;
    };
  }, [isPreview, scroller]);
  // The back button closes the preview.
  useBackHandler(isPreview, () => setPreview(false));
  return {
    isPreview,
    toggle() {
      if (!isPreview) place.current = scroller.current?.scrollTop ?? 0;
      setPreview(!isPreview);
    },
    close: () => setPreview(false),
  };
}
