import {
  type ReactNode,
  type Ref,
  type RefObject,
  useDeferredValue,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from "react";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { awayProps } from "../../../core/ui/inertProps";
import { useText } from "../../../core/ui/useText";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { Rating, ratings } from "../../schedule/Rating";
import { ratingLooks } from "../../schedule/ratingLooks";
import { showingAt } from "../session/DailyCardSessionState";
import { type SwipeDirection, swipeOfRating } from "./swipeDirection";
import { texts } from "./texts";
import { useCardDrag } from "./useCardDrag";
import { usePanDirections } from "./usePanDirections";

export interface CardStackHandle {
  /** Animates the top card out in this direction. Call it together with the step to the next card. */
  animateOut(direction: SwipeDirection): void;
}

interface CardStackProps {
  ref: Ref<CardStackHandle>;
  items: readonly DailyCardItem[];
  index: number;
  canSwipe: boolean;
  /** Whether a drag shows its rating. A swipe of a rated card only goes to the next one. */
  hasSwipeHints: boolean;
  /** Contains all elements that show the progress of a drag. */
  progressIn: RefObject<HTMLElement | null>;
  onSwipe: (direction: SwipeDirection) => Promise<boolean>;
  children: (item: DailyCardItem, place: { isOnTop: boolean; index: number }) => ReactNode;
}

const leaveMs = 280;

/** Where the exit animation ends. It starts where the finger released the card. */
const exits: Record<SwipeDirection, string> = {
  left: "translate(-130%, -6%) rotate(-24deg)",
  right: "translate(130%, -6%) rotate(24deg)",
  up: "translateY(-130%)",
  down: "translateY(130%)",
};

/** Shows the current card, with the next one beneath it, which is usable while a rated card flies off. */
export function CardStack({
  ref,
  items,
  index,
  canSwipe,
  hasSwipeHints,
  progressIn,
  onSwipe,
  children,
}: CardStackProps) {
  const stage = useRef<HTMLDivElement>(null);
  const top = useRef<HTMLDivElement>(null);
  const [leaving, setLeaving] = useState<{ index: number; direction: SwipeDirection }>();
  useImperativeHandle(ref, () => ({ animateOut: (direction) => setLeaving({ index, direction }) }), [index]);
  useEffect(() => {
    if (!leaving) return;
    const timer = setTimeout(() => setLeaving(undefined), leaveMs);
    return () => clearTimeout(timer);
  }, [leaving]);
  const showing = showingAt(items, index);
  useCardDrag(stage, top, { enabled: canSwipe, showing, onThrow: onSwipe, progressIn });
  usePanDirections(stage, canSwipe);

  // A tap only waits for the current card to render. The next card and the swipe hints, which only a drag
  // reveals, are rendered afterwards.
  const isDrawn = index <= useDeferredValue(index, -1);
  const isGone = leaving !== undefined && leaving.index !== index;
  const shown = [isGone ? leaving.index : undefined, index, isDrawn ? index + 1 : undefined];
  return (
    <div ref={stage} className="relative h-full">
      {shown
        .filter((position) => position !== undefined)
        .toSorted((a, b) => a - b)
        .map((position) => {
          const item = items[position];
          if (!item) return null;
          const isOnTop = position === index;
          const isLeaving = isGone && position === leaving.index;
          return (
            <div
              key={showingAt(items, position)}
              ref={isOnTop ? top : undefined}
              {...awayProps(!isOnTop)}
              inert={!isOnTop && !isLeaving}
              className={classes(
                "absolute inset-0 will-change-transform",
                // Touches go to the card beneath. `inert` would have the same effect, but delay that card.
                isLeaving && "pointer-events-none",
              )}
              style={
                isLeaving
                  ? {
                      zIndex: 2,
                      transform: exits[leaving.direction],
                      opacity: 0,
                      transition: `transform ${leaveMs}ms ease-out, opacity ${leaveMs}ms ease-in`,
                    }
                  : isOnTop
                    ? { zIndex: 1, transition: "scale 200ms ease-out", scale: "1" }
                    : { zIndex: 0, scale: "0.95" }
              }
            >
              {children(item, { isOnTop, index: position })}
              {/* Dims a waiting card. With `opacity`, the one beneath it would shine through as it comes up. */}
              <span
                className="pointer-events-none absolute inset-0 rounded-[1.25rem] bg-page transition-opacity duration-200"
                style={{ opacity: isOnTop || isLeaving ? 0 : 0.4 }}
              />
              {(isLeaving || (isOnTop && isDrawn && canSwipe && hasSwipeHints)) && <SwipeHints />}
            </div>
          );
        })}
    </div>
  );
}

const hintPlaces: Record<SwipeDirection, string> = {
  right: "top-10 left-5 -rotate-12",
  left: "top-10 right-5 rotate-12",
  up: "bottom-10 left-1/2 -translate-x-1/2",
  down: "top-10 left-1/2 -translate-x-1/2",
};

/** The labels of the two buttons below that have the same effect as a swipe. */
const buttonWords: Partial<Record<Rating, Text>> = {
  [Rating.again]: texts.forgot,
  [Rating.good]: texts.remembered,
};

/** Shows which rating the current drag would give. */
function SwipeHints() {
  const say = useText();
  return (
    <div aria-hidden className="pointer-events-none">
      {ratings.map((rating) => {
        const drag = swipeOfRating[rating];
        const { colour } = ratingLooks[rating];
        const label = buttonWords[rating] ?? ratingLooks[rating].label;
        return (
          <span
            key={drag}
            data-drag={drag}
            className={`absolute rounded-lg border-[3.5px] bg-surface/85 px-4 py-2 font-extrabold text-2xl uppercase tracking-widest ${hintPlaces[drag]}`}
            style={{ color: colour, borderColor: colour, opacity: "var(--drag, 0)" }}
          >
            {say(label)}
          </span>
        );
      })}
    </div>
  );
}
