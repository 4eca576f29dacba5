import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";

/** Shows the cards in the place of the fields, which are found again as they were scrolled. */
export function usePreview(scroller: RefObject<HTMLElement | null>) {
  const navigator = useNavigator();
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
  useEffect(
    () => (isPreview ? navigator.enterMode(() => setPreview(false)) : undefined),
    [isPreview, navigator],
  );
  return {
    isPreview,
    toggle() {
      if (!isPreview) place.current = scroller.current?.scrollTop ?? 0;
      setPreview(!isPreview);
    },
    close: () => setPreview(false),
  };
}
