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
import { away } from "../../../core/ui/outOfReach";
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
  /** Call it in the same breath as the step to the next card: the one on top then leaves this way. */
  sendAway(direction: SwipeDirection): void;
}

interface CardStackProps {
  ref: Ref<CardStackHandle>;
  items: readonly DailyCardItem[];
  index: number;
  canSwipe: boolean;
  /** A swipe gives a rating, and does not only lead on. */
  rates: boolean;
  /** Around everything that shows how far a drag has come. */
  progressIn: RefObject<HTMLElement | null>;
  onSwipe: (direction: SwipeDirection) => Promise<boolean>;
  children: (item: DailyCardItem, place: { isOnTop: boolean; index: number }) => ReactNode;
}

const leaveMs = 280;

/** The way out starts where the finger left the card. */
const exits: Record<SwipeDirection, string> = {
  left: "translate(-130%, -6%) rotate(-24deg)",
  right: "translate(130%, -6%) rotate(24deg)",
  up: "translateY(-130%)",
  down: "translateY(130%)",
};

/** The card in hand, with the next one beneath it. A card that was rated flies off while the next is already in hand. */
export function CardStack({
  ref,
  items,
  index,
  canSwipe,
  rates,
  progressIn,
  onSwipe,
  children,
}: CardStackProps) {
  const stage = useRef<HTMLDivElement>(null);
  const top = useRef<HTMLDivElement>(null);
  const [leaving, setLeaving] = useState<{ index: number; direction: SwipeDirection }>();
  useImperativeHandle(ref, () => ({ sendAway: (direction) => setLeaving({ index, direction }) }), [index]);
  useEffect(() => {
    if (!leaving) return;
    const timer = setTimeout(() => setLeaving(undefined), leaveMs);
    return () => clearTimeout(timer);
  }, [leaving]);
  useCardDrag(stage, top, { enabled: canSwipe, onThrow: onSwipe, progressIn });
  usePanDirections(stage, canSwipe);

  // A tap waits for the card alone. What only a drag brings to light comes later.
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
              {...away(!isOnTop)}
              inert={!isOnTop && !isLeaving}
              className={classes(
                "absolute inset-0 will-change-transform",
                // The next touch is for the card beneath it. With `inert`, that would come up later.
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
              {/* A card that waits is veiled and not faded: the one beneath would shine through as it comes up. */}
              <span
                className="pointer-events-none absolute inset-0 rounded-[1.25rem] bg-page transition-opacity duration-200"
                style={{ opacity: isOnTop || isLeaving ? 0 : 0.4 }}
              />
              {(isLeaving || (isOnTop && isDrawn && canSwipe && rates)) && <SwipeHints />}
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

/** Of the two buttons below that stand for a swipe. */
const buttonWords: Partial<Record<Rating, Text>> = {
  [Rating.again]: texts.forgot,
  [Rating.good]: texts.remembered,
};

/** Says what letting go would mean. */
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
