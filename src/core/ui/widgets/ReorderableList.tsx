import {
  type Key,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import DownIcon from "~icons/material-symbols/arrow-downward-rounded";
import UpIcon from "~icons/material-symbols/arrow-upward-rounded";
import HandleIcon from "~icons/material-symbols/drag-indicator";
import { deviceHaptics } from "../../../platform/Haptics";
import { classes } from "../classes";
import { commonTexts } from "../commonTexts";
import { scrollerOf } from "../scrollerOf";
import { useText } from "../useText";
import { IconButton } from "./IconButton";

interface ReorderableListProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => Key;
  /** The name for screen readers. */
  nameOf: (item: Item) => string;
  /** Returns false if the item cannot be moved now. */
  onMove: (from: number, to: number) => unknown;
  /** Called with the position that the dragged item is over, and with `from` twice if it returns there. */
  onHold?: (from: number, to: number) => void;
  className?: string;
  children: (item: Item, handle: ReactNode, index: number) => ReactNode;
}

interface Drag {
  readonly from: number;
  readonly to: number;
  /** The space that the other items leave, in pixels. */
  readonly room: number;
}

const holdMs = 380;
const slop = 8;

/**
 * A list whose items the learner can reorder, by dragging the handle or after a long press anywhere on an
 * item. The arrow keys move the item whose handle has the focus. A tap on the handle shows buttons for the
 * same.
 */
export function ReorderableList<Item>({
  items,
  keyOf,
  nameOf,
  onMove,
  onHold,
  className,
  children,
}: ReorderableListProps<Item>) {
  const say = useText();
  const listRef = useRef<HTMLUListElement>(null);
  const [drag, setDrag] = useState<Drag>();
  const [pickedKey, setPickedKey] = useState<Key>();
  const [announcement, setAnnouncement] = useState("");
  const latest = useRef({ onMove, onHold });
  latest.current = { onMove, onHold };
  const stopDrag = useRef(() => {});
  useEffect(() => () => stopDrag.current(), []);

  /** The animation of the dropped item from the finger to its new position. */
  const landing = useRef<{ index: number; distance: number }>(undefined);
  useLayoutEffect(() => {
    const { index, distance } = landing.current ?? {};
    landing.current = undefined;
    if (index === undefined || drag) return;
    listRef.current?.children[index]?.animate?.(
      [
        { transform: `translateY(${distance}px)`, zIndex: 1 },
        { transform: "none", zIndex: 1 },
      ],
      { duration: 160, easing: "ease-out" },
    );
  });

  const press = (event: PointerEvent<HTMLElement>, index: number, isHandle: boolean) => {
    const row = listRef.current?.children[index] as HTMLElement | undefined;
    if (!row || !event.isPrimary || event.button !== 0 || items.length < 2) return;
    event.stopPropagation();
    if (!isHandle && (event.pointerType === "mouse" || isTypedInto(event.target))) return;
    stopDrag.current();
    stopDrag.current = followFinger(event.nativeEvent, row, {
      waitsForHold: !isHandle,
      onDrag: (next) => {
        setDrag(next);
        latest.current.onHold?.(next.from, next.to);
      },
      onEnd: (last, distance) => {
        setDrag(undefined);
        landing.current = { index: last.to, distance };
        if (last.to !== last.from) latest.current.onMove(last.from, last.to);
        else latest.current.onHold?.(last.from, last.from);
      },
    });
  };

  const step = (index: number, by: number) => {
    const to = index + by;
    const item = items[index];
    if (!item || to < 0 || to >= items.length) return;
    if (onMove(index, to) === false) return;
    setAnnouncement(say(commonTexts.movedTo({ name: nameOf(item), place: to + 1, count: items.length })));
  };

  return (
    <>
      <ul ref={listRef} className={classes("relative", className)}>
        {items.map((item, index) => {
          const key = keyOf(item);
          const name = nameOf(item);
          const stepButton = (by: number) => (
            <IconButton
              icon={by < 0 ? <UpIcon /> : <DownIcon />}
              label={say(by < 0 ? commonTexts.moveUp(name) : commonTexts.moveDown(name))}
              disabled={index + by < 0 || index + by >= items.length}
              onClick={() => step(index, by)}
              className="size-9 bg-raised text-lg"
            />
          );
          const handle = (
            <span className="flex shrink-0 items-center">
              <button
                type="button"
                aria-label={say(commonTexts.moveItem(name))}
                aria-expanded={pickedKey === key}
                onPointerDown={(event) => press(event, index, true)}
                onClick={() => setPickedKey(pickedKey === key ? undefined : key)}
                onKeyDown={(event) => {
                  const by = { ArrowUp: -1, ArrowDown: 1 }[event.key];
                  if (!by) return;
                  event.preventDefault();
                  step(index, by);
                }}
                className="-ml-1 flex h-11 w-8 shrink-0 cursor-grab touch-none items-center justify-center rounded-xl text-muted text-xl"
              >
                <HandleIcon />
              </button>
              {pickedKey === key && (
                <span className="mr-1.5 flex gap-1">
                  {stepButton(-1)}
                  {stepButton(1)}
                </span>
              )}
            </span>
          );
          return (
            <li
              key={key}
              data-movable
              onPointerDown={(event) => press(event, index, false)}
              onContextMenu={(event) => {
                if (!isTypedInto(event.target)) event.preventDefault();
              }}
              className={classes(
                "relative",
                drag && "select-none",
                drag &&
                  (drag.from === index
                    ? "z-10 opacity-95 drop-shadow-xl"
                    : "transition-transform duration-200"),
              )}
              style={
                drag && drag.from !== index ? { transform: `translateY(${shift(drag, index)}px)` } : undefined
              }
            >
              {children(item, handle, index)}
            </li>
          );
        })}
      </ul>
      <p aria-live="polite" className="sr-only">
        {announcement}
      </p>
    </>
  );
}

const isTypedInto = (target: EventTarget) =>
  target instanceof Element && target.closest("input, textarea, [contenteditable]") !== null;

/** How far an item moves to close the old gap and to open one below the finger. */
function shift({ from, to, room }: Drag, index: number): number {
  if (index > from && index <= to) return -room;
  return index < from && index >= to ? room : 0;
}

interface DragWatcher {
  waitsForHold: boolean;
  onDrag: (drag: Drag) => void;
  onEnd: (last: Drag, distance: number) => void;
}

/** Tracks a drag from the first touch until the finger lifts. The returned function cancels it. */
function followFinger(
  start: globalThis.PointerEvent,
  row: HTMLElement,
  { waitsForHold, onDrag, onEnd }: DragWatcher,
): () => void {
  const list = row.parentElement!;
  const rows = [...list.children] as HTMLElement[];
  const from = rows.indexOf(row);
  const scroller = scrollerOf(list);
  let places: { top: number; height: number }[] = [];
  let drag: Drag | undefined;
  let finger = start.clientY;
  let grip = 0;
  let frame = 0;

  const fingerInList = () => finger - list.getBoundingClientRect().top;
  const begin = () => {
    places = rows.map((each) => ({ top: each.offsetTop, height: each.offsetHeight }));
    const next = places[from + 1] ?? places[from - 1]!;
    const own = places[from]!;
    const gap = next.top > own.top ? next.top - own.top - own.height : own.top - next.top - next.height;
    grip = fingerInList();
    drag = { from, to: from, room: own.height + gap };
    deviceHaptics.lightImpact();
    onDrag(drag);
    scrollAlong();
  };
  const distance = () => {
    const own = places[from]!;
    const last = places.at(-1)!;
    const fingerDistance = fingerInList() - grip;
    return Math.min(Math.max(fingerDistance, -own.top), last.top + last.height - own.top - own.height);
  };
  /** The item's top at each position. */
  const topAt = (to: number) => places[to]!.top + (to > from ? places[to]!.height - places[from]!.height : 0);
  const follow = () => {
    if (!drag) return;
    const offset = distance();
    row.style.transform = `translateY(${offset}px)`;
    const top = places[from]!.top + offset;
    let to = from;
    for (const place of places.keys())
      if (Math.abs(topAt(place) - top) < Math.abs(topAt(to) - top)) to = place;
    if (to === drag.to) return;
    drag = { ...drag, to };
    onDrag(drag);
  };
  /** Scrolls the list while the finger is near the edge of the scrolling area. */
  const scrollAlong = () => {
    frame = requestAnimationFrame(scrollAlong);
    if (!scroller) return;
    const { top, bottom } = scroller.getBoundingClientRect();
    const beyond = Math.min(finger - top - 56, 0) || Math.max(finger - bottom + 56, 0);
    if (beyond === 0) return;
    scroller.scrollTop += beyond / 5;
    follow();
  };

  const hold = waitsForHold ? setTimeout(begin, holdMs) : undefined;
  const move = (event: globalThis.PointerEvent) => {
    if (event.pointerId !== start.pointerId) return;
    const isFar = Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) > slop;
    finger = event.clientY;
    if (!drag && isFar) {
      if (waitsForHold) return stop();
      begin();
    }
    follow();
  };
  const end = (event: globalThis.PointerEvent) => {
    if (event.pointerId !== start.pointerId) return;
    const last = event.type === "pointerup" ? drag : drag && { ...drag, to: from };
    const landingDistance = last && places[from]!.top + distance() - topAt(last.to);
    stop();
    if (!last || landingDistance === undefined) return;
    // Lifting the finger must not click what is below it.
    window.addEventListener("click", swallow, { capture: true, once: true });
    setTimeout(() => window.removeEventListener("click", swallow, { capture: true }));
    onEnd(last, landingDistance);
  };
  const keepFromScrolling = (event: TouchEvent) => drag && event.cancelable && event.preventDefault();
  const stop = () => {
    clearTimeout(hold);
    cancelAnimationFrame(frame);
    row.style.transform = "";
    window.removeEventListener("pointermove", move);
    window.removeEventListener("pointerup", end);
    window.removeEventListener("pointercancel", end);
    window.removeEventListener("touchmove", keepFromScrolling);
  };
  window.addEventListener("pointermove", move);
  window.addEventListener("pointerup", end);
  window.addEventListener("pointercancel", end);
  window.addEventListener("touchmove", keepFromScrolling, { passive: false });
  return stop;
}

function swallow(event: Event) {
  event.preventDefault();
  event.stopPropagation();
}
