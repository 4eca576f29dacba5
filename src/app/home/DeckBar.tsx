import type { CSSProperties } from "react";

interface DeckBarProps {
  /** From 0 to 1; more counts as full. */
  share: number;
  style: CSSProperties;
}

/** A thin progress bar. It is hidden from screen readers, which read the figures beside it. */
export function DeckBar({ share, style }: DeckBarProps) {
  return (
    <span aria-hidden className="block h-1.25 overflow-hidden rounded-full bg-raised forced-colors:border">
      <span
        className="block h-full rounded-full forced-color-adjust-none transition-transform duration-500"
        style={{ ...style, transform: `translateX(${100 * Math.min(Math.max(share, 0), 1) - 100}%)` }}
      />
    </span>
  );
}
