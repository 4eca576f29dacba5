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
  /** The query of the items. If it changes, the list scrolls to its start. */
  query?: unknown;
  /** The item that is visible at first. */
  startIndex?: number;
  /** Called when the learner gets close to the end of the list. */
  onNearEnd?: () => void;
  children: (item: Item) => ReactNode;
}

/** The next page is loaded while there are still this many rows below. */
const rowsBeforeEnd = 12;

/**
 * A virtualized list: only visible rows are rendered. It scrolls with the page around it, so there can be
 * other content above and below.
 */
export function VirtualList<Item>({
  items,
  keyOf,
  estimatedHeight,
  columns = 1,
  gap = 10,
  query,
  startIndex = 0,
  onNearEnd,
  children,
}: VirtualListProps<Item>) {
  const listRef = useRef<HTMLUListElement>(null);
  const scrollerRef = useRef<HTMLElement>(null);
  /** The position of the list in the scrolling element. No row is rendered before it is known. */
  const [top, setTop] = useState<number>();
  const rowCount = Math.ceil(items.length / columns);
  // Memoized, since a new function would make the virtualizer lay out all rows again.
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
    // Extra rows beyond the edges of the screen, for fast scrolling.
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
    // The content above the list may change its height.
    const observer = new ResizeObserver(measure);
    for (const part of scroller.children) observer.observe(part);
    return () => observer.disconnect();
  }, []);

  const shownQuery = useRef(query);
  useLayoutEffect(() => {
    const scroller = scrollerRef.current;
    if (shownQuery.current === query || !scroller || top === undefined) return;
    shownQuery.current = query;
    // Not `scrollTop`: while the new rows are measured, the virtualizer would restore the old position.
    if (scroller.scrollTop > top - gap) virtualizer.scrollToOffset(top - gap);
  }, [query, top, gap, virtualizer]);

  const hasStarted = useRef(startIndex === 0);
  useLayoutEffect(() => {
    if (hasStarted.current || top === undefined) return;
    hasStarted.current = true;
    virtualizer.scrollToIndex(Math.floor(startIndex / columns), { align: "center" });
  }, [top, startIndex, columns, virtualizer]);

  const rows = virtualizer.getVirtualItems();
  const lastRow = rows.at(-1)?.index ?? 0;
  const isNearEnd = lastRow >= rowCount - rowsBeforeEnd;
  const latestOnNearEnd = useRef(onNearEnd);
  latestOnNearEnd.current = onNearEnd;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each new row, as a retry
  useEffect(() => {
    if (isNearEnd) latestOnNearEnd.current?.();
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
