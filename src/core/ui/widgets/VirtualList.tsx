import { useVirtualizer } from "@tanstack/react-virtual";
import { type Key, type ReactNode, useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { scrollerOf } from "../scrollerOf";
import { useIsDrawn } from "../useIsDrawn";

interface VirtualListProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => Key;
  /** Of one row, in pixels. */
  estimatedHeight: number;
  columns?: number;
  /** Between the rows, in pixels. */
  gap?: number;
  /** What the rows answer. The answer to another question is seen from its beginning. */
  question?: unknown;
  /** The item that is in view at first. */
  startIndex?: number;
  /** Called when the end of the list comes near. */
  onNearEnd?: () => void;
  children: (item: Item) => ReactNode;
}

/** The next page is fetched while there are still this many rows to come. */
const rowsBeforeEnd = 12;

/**
 * A list of any length, of which only what is on screen exists. It scrolls with the page around it, so there may be
 * other things above and below.
 */
export function VirtualList<Item>({
  items,
  keyOf,
  estimatedHeight,
  columns = 1,
  gap = 10,
  question,
  startIndex = 0,
  onNearEnd,
  children,
}: VirtualListProps<Item>) {
  const listRef = useRef<HTMLUListElement>(null);
  const scrollerRef = useRef<HTMLElement>(null);
  /** Where the list begins in what scrolls. No row is drawn before that is known. */
  const [top, setTop] = useState<number>();
  const rowCount = Math.ceil(items.length / columns);
  // The same function as long as the rows are the same: for a new one, all of them would be laid out anew.
  const getItemKey = useCallback((row: number) => keyOf(items[row * columns]!), [items, columns, keyOf]);
  const isDrawn = useIsDrawn(top !== undefined && rowCount > 0);
  const virtualizer = useVirtualizer({
    count: top === undefined ? 0 : rowCount,
    getScrollElement: () => {
      scrollerRef.current ??= scrollerOf(listRef.current);
      return scrollerRef.current;
    },
    estimateSize: () => estimatedHeight,
    getItemKey,
    scrollMargin: top,
    gap,
    // Beyond the edges of the screen, for a finger that moves fast.
    overscan: isDrawn ? 4 : 0,
    useFlushSync: false,
  });

  useLayoutEffect(() => {
    const [list, scroller] = [listRef.current, scrollerRef.current];
    if (!scroller || !list) return;
    const measure = () => {
      const offset = list.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
      setTop(Math.round(offset + scroller.scrollTop));
    };
    measure();
    // What stands above the list may grow or go.
    const observer = new ResizeObserver(measure);
    for (const part of scroller.children) observer.observe(part);
    return () => observer.disconnect();
  }, []);

  const answered = useRef(question);
  useLayoutEffect(() => {
    const scroller = scrollerRef.current;
    if (answered.current === question || !scroller || top === undefined) return;
    answered.current = question;
    scroller.scrollTop = Math.min(scroller.scrollTop, top - gap);
  }, [question, top, gap]);

  const hasStarted = useRef(startIndex === 0);
  useLayoutEffect(() => {
    if (hasStarted.current || top === undefined) return;
    hasStarted.current = true;
    virtualizer.scrollToIndex(Math.floor(startIndex / columns), { align: "center" });
  }, [top, startIndex, columns, virtualizer]);

  const rows = virtualizer.getVirtualItems();
  const lastRow = rows.at(-1)?.index ?? 0;
  const isNearEnd = lastRow >= rowCount - rowsBeforeEnd;
  const tellNearEnd = useRef(onNearEnd);
  tellNearEnd.current = onNearEnd;
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again after each step, so that a failed page is too
  useEffect(() => {
    if (isNearEnd) tellNearEnd.current?.();
  }, [isNearEnd, lastRow, rowCount]);

  return (
    <ul ref={listRef} className="relative" style={{ height: virtualizer.getTotalSize() }}>
      {rows.map(({ index, key, start }) => (
        <li
          key={key}
          ref={virtualizer.measureElement}
          data-index={index}
          className="absolute inset-x-0 top-0 grid"
          style={{
            transform: `translateY(${start - (top ?? 0)}px)`,
            gap,
            gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
          }}
        >
          {items.slice(index * columns, (index + 1) * columns).map((item) => (
            <div key={keyOf(item)}>{children(item)}</div>
          ))}
        </li>
      ))}
    </ul>
  );
}
