const emptyHints = new Set(["", "[...]", "..."]);

/** The place of a blank that is typed elsewhere. */
export function BlankPlaceholderChip({ hint = "" }: { hint?: string }) {
  return <span className="card-blank">{emptyHints.has(hint.trim()) ? "____" : hint}</span>;
}
