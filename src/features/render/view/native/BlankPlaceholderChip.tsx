import { stripHtmlToSummary } from "../../../../core/text/stripHtmlToSummary";
import { isLong } from "./ClozeRevealChip";

const emptyHints = new Set(["", "[...]", "..."]);

/** Marks a blank whose answer is typed elsewhere. */
export function BlankPlaceholderChip({ hint = "" }: { hint?: string }) {
  const text = stripHtmlToSummary(hint);
  return (
    <span className="card-blank" data-long={isLong(text) || undefined}>
      {emptyHints.has(text) ? "____" : text}
    </span>
  );
}
