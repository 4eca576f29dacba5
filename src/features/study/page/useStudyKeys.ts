import { useEffect, useRef } from "react";
import { ratings } from "../schedule/Rating";
import type { CardInHand } from "./useCardInHand";

/** For those who study at a desk: space turns the card, 1 to 4 rate it, the arrows step. */
export function useStudyKeys(inHand: CardInHand, isEnabled: boolean) {
  const latest = useRef({ inHand, isEnabled });
  latest.current = { inHand, isEnabled };
  useEffect(() => {
    const listen = (event: KeyboardEvent) => {
      const { inHand, isEnabled } = latest.current;
      const isElsewhere =
        event.target instanceof Element && event.target.closest("input, textarea, [role=dialog]");
      // Whoever walks through the page by keyboard presses its buttons with the space bar.
      const isPress =
        event.key === " " && document.activeElement?.matches("a, button:focus-visible, summary");
      if (isPress) return;
      if (!isEnabled || !inHand.item || isElsewhere) return;
      if (event.repeat || event.ctrlKey || event.metaKey || event.altKey) return;
      const rating = ratings.find((each) => String(each) === event.key);
      if (rating && (inHand.canRateByHand || inHand.rated))
        void inHand.answer({ rating, source: "bottomBar" });
      else if (event.key === " " && !inHand.asksForTyping) inHand.flip();
      else if (event.key === "ArrowRight") inHand.next?.();
      else if (event.key === "ArrowLeft") inHand.previous?.();
      else return;
      event.preventDefault();
    };
    window.addEventListener("keydown", listen);
    return () => window.removeEventListener("keydown", listen);
  }, []);
}
