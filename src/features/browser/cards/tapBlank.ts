import type { MouseEvent } from "react";

/** Pixels around a blank in which a tap still counts, since blanks are less high than a fingertip. */
const touchMargin = 8;

/**
 * Reveals or hides the blank under a tap on a card preview. Previews are inert, so that no tap reaches their
 * links and players.
 *
 * @returns Whether the tap was on a blank.
 */
export function tapBlank(preview: Element, { clientX: x, clientY: y, detail }: MouseEvent): boolean {
  const isWithin = ({ left, right, top, bottom }: DOMRect, margin = 0) =>
    x >= left - margin && x <= right + margin && y >= top - margin && y <= bottom + margin;
  // Clicks by keyboard have no position, and blanks that the preview cuts off are not visible.
  if (detail === 0 || !isWithin(preview.getBoundingClientRect())) return false;
  const blanks = preview.querySelectorAll<HTMLElement>(":is(.card-blank, .card-cloze) > button");
  const tappedBlank = [...blanks].find((button) =>
    [...button.parentElement!.getClientRects()].some((line) => isWithin(line, touchMargin)),
  );
  tappedBlank?.click();
  return tappedBlank !== undefined;
}
