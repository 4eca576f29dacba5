import type { MouseEvent } from "react";

/** Around a blank, which is lower than a finger is wide. The rest of a small card opens it. */
const reach = 8;

/**
 * Uncovers the blank of a small card that a tap has met, or covers it again. Such a card lets no taps in, for the sake of
 * its links and players.
 *
 * @returns Whether there was one.
 */
export function tapBlank(preview: Element, { clientX: x, clientY: y, detail }: MouseEvent): boolean {
  const isMet = ({ left, right, top, bottom }: DOMRect, margin = 0) =>
    x >= left - margin && x <= right + margin && y >= top - margin && y <= bottom + margin;
  // Keys tap nowhere. And what is cut off below cannot be meant.
  if (detail === 0 || !isMet(preview.getBoundingClientRect())) return false;
  const blanks = preview.querySelectorAll<HTMLElement>(":is(.card-blank, .card-cloze) > button");
  const met = [...blanks].find((button) =>
    [...button.parentElement!.getClientRects()].some((line) => isMet(line, reach)),
  );
  met?.click();
  return met !== undefined;
}
