const emptyHints = new Set(["", "[...]", "..."]);

/** The place of a blank that is typed elsewhere. */
export function BlankPlaceholderChip({ hint = "" }: { hint?: string }) {
  return (
    <span className="mx-1 inline-block min-w-16 rounded-lg border border-brand/30 border-dashed bg-brand-soft px-2.5 text-center font-semibold text-[0.9em] text-brand leading-[1.5]">
      {emptyHints.has(hint.trim()) ? "____" : hint}
    </span>
  );
}
