import { type RefObject, useEffect, useRef } from "react";
import { doubleTapMs } from "../../../core/ui/doubleTap";
import { isInert } from "../../../core/ui/inertProps";
import { ratings } from "../../schedule/Rating";
import type { CurrentCard } from "./useCurrentCard";
import { useEarlyInput } from "./useEarlyInput";

interface StudyKeysOptions {
  page: RefObject<HTMLElement | null>;
  current: CurrentCard;
  /** Whether the ratings are visible. */
  canRate: boolean;
  isEnabled: boolean;
}

/** Keyboard shortcuts: space turns the card, 1 to 4 rate it, the arrows go to the previous or next one. */
export function useStudyKeys(options: StudyKeysOptions) {
  const latest = useRef(options);
  latest.current = options;
  const isEarly = useEarlyInput(options.current.showing);
  // When a page above this one closes, the focus returns before the effect runs again.
  const isFocusByKey = useRef(false);
  useEffect(() => {
    let pressed: KeyboardEvent | undefined;
    // Noted on focus, since after the first key press browsers also show the focus of a clicked element.
    const noteFocus = ({ target }: FocusEvent) => {
      isFocusByKey.current = (target as Element).matches(":focus-visible");
    };
    const listen = (event: KeyboardEvent) => {
      const { page, current, canRate, isEnabled } = latest.current;
      const isElsewhere =
        isInert(page.current) ||
        // A closing dialog keeps the focus for a moment.
        (event.target instanceof Element &&
          event.target.closest("input, textarea, [role=dialog]") &&
          !isInert(event.target));
      // Learners who navigate by keyboard press buttons with the space bar.
      const isPress =
        event.key === " " &&
        document.activeElement?.matches(isFocusByKey.current ? "a, button, summary" : "a, summary");
      if (isPress) return;
      if (!isEnabled || !current.item || isElsewhere) return;
      if (event.repeat || event.ctrlKey || event.metaKey || event.altKey) return;
      const rating = ratings.find((each) => String(each) === event.key);
      const act = rating
        ? (canRate || current.hasRating) && !isEarly(event)
          ? () => void current.answer({ rating, source: "bottomBar" })
          : undefined
        : { " ": current.flip, ArrowRight: current.next, ArrowLeft: current.previous }[event.key];
      if (!act) return;
      event.preventDefault();
      // A double press counts once, as a double tap does.
      const isSecond = pressed?.key === event.key && event.timeStamp - pressed.timeStamp < doubleTapMs;
      pressed = event;
      if (!isSecond) act();
    };
    window.addEventListener("focusin", noteFocus);
    window.addEventListener("keydown", listen);
    return () => {
      window.removeEventListener("focusin", noteFocus);
      window.removeEventListener("keydown", listen);
    };
  }, [isEarly]);
}
