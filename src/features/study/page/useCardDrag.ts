import { type RefObject, useEffect, useRef } from "react";
import { type Swipe, type SwipeDirection, swipeDirection, swipeDistance } from "./swipeDirection";
import { keepsUpright } from "./usePanDirections";

interface CardDragOptions {
  enabled: boolean;
  /** Answers whether the card goes; otherwise it comes back. */
  onThrow: (direction: SwipeDirection) => Promise<boolean>;
  /** Where a card goes that is let go; by default, as swipes rate. */
  directionOf?: (swipe: Swipe) => SwipeDirection | undefined;
  /**
   * Everything in here can show how far the drag has come: this element has `data-dragging` meanwhile, and those with
   * a direction as `data-drag` have `--drag`, from 0 to 1. One value for all to inherit would style the page anew for
   * every step of the finger.
   */
  progressIn: RefObject<HTMLElement | null>;
}

/** A press that moves less than this is a tap. Fingers slip in a quick one, so these pixels are no part of a throw. */
const slack = 10;
const tiltPerPixel = 0.05;
const share = (distance: number, full: number) => Math.min(Math.max(distance / full, 0), 1).toFixed(3);

/** Lets the card follow the finger. Its position is written straight to the element, without drawing anything anew. */
export function useCardDrag(
  stage: RefObject<HTMLElement | null>,
  card: RefObject<HTMLElement | null>,
  { enabled, onThrow, directionOf = swipeDirection, progressIn }: CardDragOptions,
) {
  const latest = useRef({ onThrow, directionOf });
  latest.current = { onThrow, directionOf };

  useEffect(() => {
    const area = stage.current;
    if (!enabled || !area) return;
    let drag:
      | { id: number; x: number; y: number; isMoving: boolean; isSideways: boolean; trail: PointerEvent[] }
      | undefined;

    const showProgress = (dx: number, dy: number, left?: HTMLElement | null) => {
      const isVertical = Math.abs(dy) > Math.abs(dx);
      const progress: Record<SwipeDirection, string> = {
        left: isVertical ? "0" : share(-dx, swipeDistance.x),
        right: isVertical ? "0" : share(dx, swipeDistance.x),
        up: isVertical ? share(-dy, swipeDistance.y) : "0",
        down: isVertical ? share(dy, swipeDistance.y) : "0",
      };
      const shown = progressIn.current;
      shown?.toggleAttribute("data-dragging", dx !== 0 || dy !== 0);
      for (const element of shown?.querySelectorAll<HTMLElement>("[data-drag]") ?? [])
        if (!left?.contains(element))
          element.style.setProperty("--drag", progress[element.dataset.drag as SwipeDirection]);
    };
    const comeBack = () => {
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
      // Two fingers want to see something larger, and throw nothing.
      if (drag && !event.isPrimary) return onCancel({ pointerId: drag.id });
      if (drag || !event.isPrimary || event.button !== 0) return;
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
        const way = Math.hypot(dx, dy);
        if (way < slack) return;
        drag.isMoving = true;
        drag.x += (dx / way) * slack;
        drag.y += (dy / way) * slack;
        // With the pointer captured, letting go is no tap on the card. A card that is a page of its own sees to it itself.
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
      const hasGone = direction !== undefined && (await latest.current.onThrow(direction));
      // A card that goes starts its way out from where the finger left it, and keeps what it says.
      if (hasGone) showProgress(0, 0, thrown);
      else comeBack();
    };
    // The browser has taken the gesture over, to scroll.
    const onCancel = ({ pointerId }: Pick<PointerEvent, "pointerId">) => {
      if (pointerId !== drag?.id) return;
      if (drag.isMoving) comeBack();
      drag = undefined;
    };
    area.addEventListener("pointerdown", onDown);
    area.addEventListener("pointermove", onMove);
    area.addEventListener("pointerup", onUp);
    area.addEventListener("pointercancel", onCancel);
    return () => {
      area.removeEventListener("pointerdown", onDown);
      area.removeEventListener("pointermove", onMove);
      area.removeEventListener("pointerup", onUp);
      area.removeEventListener("pointercancel", onCancel);
    };
  }, [enabled, stage, card, progressIn]);
}

const isTextInput = (target: EventTarget | null) =>
  target instanceof Element && !!target.closest("input, textarea, [contenteditable], audio, video");
