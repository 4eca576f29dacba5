import { useEffect, useRef } from "react";
import { ratings } from "../../schedule/Rating";
import type { CardInHand } from "./useCardInHand";

interface StudyKeysOptions {
  inHand: CardInHand;
  /** The ratings are on screen. */
  canRate: boolean;
  isEnabled: boolean;
  /** A double press counts once, as a double tap does. */
  isSecondPress: (event: KeyboardEvent) => boolean;
}

/** For those who study at a desk: space turns the card, 1 to 4 rate it, the arrows step. */
export function useStudyKeys(options: StudyKeysOptions) {
  const latest = useRef(options);
  latest.current = options;
  useEffect(() => {
    const listen = (event: KeyboardEvent) => {
      const { inHand, canRate, isEnabled, isSecondPress } = latest.current;
      const isElsewhere =
        event.target instanceof Element && event.target.closest("input, textarea, [role=dialog]");
      // Whoever walks through the page by keyboard presses its buttons with the space bar.
      const isPress =
        event.key === " " && document.activeElement?.matches("a, button:focus-visible, summary");
      if (isPress) return;
      if (!isEnabled || !inHand.item || isElsewhere) return;
      if (event.repeat || event.ctrlKey || event.metaKey || event.altKey) return;
      const rating = ratings.find((each) => String(each) === event.key);
      const act = rating
        ? canRate || inHand.rated
          ? () => void inHand.answer({ rating, source: "bottomBar" })
          : undefined
        : { " ": inHand.flip, ArrowRight: inHand.next, ArrowLeft: inHand.previous }[event.key];
      if (!act) return;
      event.preventDefault();
      if (!isSecondPress(event)) act();
    };
    window.addEventListener("keydown", listen);
    return () => window.removeEventListener("keydown", listen);
  }, []);
}
