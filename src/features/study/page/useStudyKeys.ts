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

const ratingOfKey = (key?: string) => ratings.find((each) => String(each) === key);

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
      const element = target as Element;
      // Browsers always show the focus of a text field, such as one of a page that has just opened above.
      if (!latest.current.page.current?.contains(element)) return;
      isFocusByKey.current = element.matches(":focus-visible");
      // The next press is the first one on this button.
      if (element.matches("button")) pressed = undefined;
    };
    const listen = (event: KeyboardEvent) => {
      const { page, current, canRate, isEnabled } = latest.current;
      const isElsewhere =
        isInert(page.current) ||
        // A closing dialog keeps the focus for a moment.
        (event.target instanceof Element &&
          event.target.closest("input, textarea, [role=dialog]") &&
          !isInert(event.target));
      if (isElsewhere) return;
      const rating = ratingOfKey(event.key);
      // Counts once, like a double tap: a held key, a double press, and two rating keys under one finger.
      const isSame = pressed?.key === event.key || (rating && ratingOfKey(pressed?.key));
      const isAgain =
        event.repeat || (pressed && isSame && event.timeStamp - pressed.timeStamp < doubleTapMs);
      // Learners who navigate by keyboard press buttons with Enter or the space bar.
      const isByKey = event.key === "Enter" || (event.key === " " && isFocusByKey.current);
      if (
        [" ", "Enter"].includes(event.key) &&
        document.activeElement?.matches(isByKey ? "a, button, summary" : "a, summary")
      ) {
        // The same button may act on the next card by now.
        if (isAgain) event.preventDefault();
        pressed = event;
        return;
      }
      if (!isEnabled || !current.item) return;
      if (event.ctrlKey || event.metaKey || event.altKey) return;
      const act = rating
        ? (canRate || current.hasRating) && !isEarly(event)
          ? () => void current.answer({ rating, source: "bottomBar" })
          : undefined
        : { " ": current.flip, ArrowRight: current.next, ArrowLeft: current.previous }[event.key];
      if (!act) return;
      event.preventDefault();
      // Quick presses of an arrow key are meant to go on by several cards.
      pressed = event.key.startsWith("Arrow") ? undefined : event;
      if (!isAgain) act();
    };
    window.addEventListener("focusin", noteFocus);
    window.addEventListener("keydown", listen);
    return () => {
      window.removeEventListener("focusin", noteFocus);
      window.removeEventListener("keydown", listen);
    };
  }, [isEarly]);
}
