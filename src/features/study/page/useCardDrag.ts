import { type RefObject, useEffect, useRef } from "react";
import { preventFlings } from "../../../core/ui/preventFlings";
import { type Swipe, type SwipeDirection, swipeDirection, swipeDistance } from "./swipeDirection";
import { useEarlyInput } from "./useEarlyInput";
import { keepsUpright } from "./usePanDirections";

interface CardDragOptions {
  enabled: boolean;
  /** Identifies the card, if others follow in the same place. A drag ends when its card is replaced. */
  showing?: string;
  /** Resolves to whether the card leaves. If not, it returns to its place. */
  onThrow: (direction: SwipeDirection) => Promise<boolean>;
  /** The direction in which a released card leaves. By default that of its rating. */
  directionOf?: (swipe: Swipe) => SwipeDirection | undefined;
  /**
   * Elements in here can show the progress of a drag. Meanwhile, this element has `data-dragging`, and each
   * element with a direction as `data-drag` has `--drag`, from 0 to 1. With a single inherited value, each
   * movement would recalculate the styles of the whole page.
   */
  progressIn: RefObject<HTMLElement | null>;
}

/** A press that moves less than this is a tap, since fingers slip. A swipe is measured from here on. */
const slack = 10;
const tiltPerPixel = 0.05;
const shareOf = (distance: number, full: number) => Math.min(Math.max(distance / full, 0), 1).toFixed(3);

/** Lets the card follow the finger. Writes the position directly to the element, without a React render. */
export function useCardDrag(
  stage: RefObject<HTMLElement | null>,
  card: RefObject<HTMLElement | null>,
  { enabled, showing, onThrow, directionOf = swipeDirection, progressIn }: CardDragOptions,
) {
  const latest = useRef({ onThrow, directionOf });
  latest.current = { onThrow, directionOf };
  const isEarly = useEarlyInput(showing);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a drag must not move or rate the next card
  useEffect(() => {
    const area = stage.current;
    if (!enabled || !area) return;
    let drag:
      | { id: number; x: number; y: number; isMoving: boolean; isSideways: boolean; trail: PointerEvent[] }
      | undefined;

    const showProgress = (dx: number, dy: number, exception?: HTMLElement | null) => {
      const isVertical = Math.abs(dy) > Math.abs(dx);
      const progress: Record<SwipeDirection, string> = {
        left: isVertical ? "0" : shareOf(-dx, swipeDistance.x),
        right: isVertical ? "0" : shareOf(dx, swipeDistance.x),
        up: isVertical ? shareOf(-dy, swipeDistance.y) : "0",
        down: isVertical ? shareOf(dy, swipeDistance.y) : "0",
      };
      const shown = progressIn.current;
      shown?.toggleAttribute("data-dragging", dx !== 0 || dy !== 0);
      for (const element of shown?.querySelectorAll<HTMLElement>("[data-drag]") ?? [])
        if (!exception?.contains(element))
          element.style.setProperty("--drag", progress[element.dataset.drag as SwipeDirection]);
    };
    const snapBack = () => {
      showProgress(0, 0);
      const element = card.current;
      if (!element) return;
      element.style.transition = "transform 260ms cubic-bezier(0.215, 0.61, 0.355, 1)";
      element.style.transform = "";
      element.addEventListener("transitionend", () => element.style.removeProperty("transition"), {
        once: true,
      });
    };

    const onDown = (event: PointerEvent) => {
      // Two fingers zoom, so they end the drag.
      if (drag && !event.isPrimary) return onCancel({ pointerId: drag.id });
      if (drag || !event.isPrimary || event.button !== 0) return;
      if (isEarly(event)) return;
      if (!card.current?.contains(event.target as Node) || isTextInput(event.target)) return;
      drag = {
        id: event.pointerId,
        x: event.clientX,
        y: event.clientY,
        isMoving: false,
        isSideways: keepsUpright(event.target),
        trail: [event],
      };
    };
    const onMove = (event: PointerEvent) => {
      if (event.pointerId !== drag?.id) return;
      const dx = event.clientX - drag.x;
      const dy = event.clientY - drag.y;
      if (!drag.isMoving) {
        const distance = Math.hypot(dx, dy);
        if (distance < slack) return;
        drag.isMoving = true;
        drag.x += (dx / distance) * slack;
        drag.y += (dy / distance) * slack;
        // With a captured pointer, releasing it is no click on the card. Events from a card's frame are
        // copies, which cannot be captured: the frame prevents the click itself.
        if (event.isTrusted) area.setPointerCapture(event.pointerId);
        card.current?.style.setProperty("transition", "none");
        return onMove(event);
      }
      if (drag.isSideways && Math.abs(dy) > Math.abs(dx)) return onCancel(event);
      drag.trail = [...drag.trail.filter((past) => event.timeStamp - past.timeStamp < 80), event];
      if (card.current)
        card.current.style.transform = `translate(${dx}px, ${dy}px) rotate(${dx * tiltPerPixel}deg)`;
      showProgress(dx, dy);
    };
    const onUp = async (event: PointerEvent) => {
      if (event.pointerId !== drag?.id) return;
      const { x, y, isMoving, trail } = drag;
      drag = undefined;
      if (!isMoving) return;
      const first = trail[0] ?? event;
      const seconds = Math.max(event.timeStamp - first.timeStamp, 1) / 1000;
      const direction = latest.current.directionOf({
        dx: event.clientX - x,
        dy: event.clientY - y,
        vx: (event.clientX - first.clientX) / seconds,
        vy: (event.clientY - first.clientY) / seconds,
      });
      const thrown = card.current;
      const isLeaving = direction !== undefined && (await latest.current.onThrow(direction));
      // A leaving card keeps showing its rating, and starts its exit where the finger released it.
      if (isLeaving) showProgress(0, 0, thrown);
      else snapBack();
    };
    // The browser has taken over the gesture for scrolling.
    const onCancel = ({ pointerId }: Pick<PointerEvent, "pointerId">) => {
      if (pointerId !== drag?.id) return;
      if (drag.isMoving) snapBack();
      drag = undefined;
    };
    area.addEventListener("pointerdown", onDown);
    area.addEventListener("pointermove", onMove);
    area.addEventListener("pointerup", onUp);
    area.addEventListener("pointercancel", onCancel);
    const allowFlings = preventFlings(area);
    return () => {
      allowFlings?.();
      if (drag) showProgress(0, 0);
      area.removeEventListener("pointerdown", onDown);
      area.removeEventListener("pointermove", onMove);
      area.removeEventListener("pointerup", onUp);
      area.removeEventListener("pointercancel", onCancel);
    };
  }, [enabled, showing, stage, card, progressIn, isEarly]);
}

const isTextInput = (target: EventTarget | null) =>
  target instanceof Element && !!target.closest("input, textarea, [contenteditable], audio, video");
