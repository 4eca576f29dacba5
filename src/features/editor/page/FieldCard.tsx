import type { ReactNode } from "react";
import { useRef } from "react";
import { flushSync } from "react-dom";
import UnfoldIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import { Card } from "../../../core/ui/widgets/Card";

interface FieldCardProps {
  title: ReactNode;
  note?: ReactNode;
  /** The index of the field. The form finds the field's element by it. */
  position?: number;
  children: ReactNode;
}

/** The frame around a field of a note. A tap on it focuses the field. */
export function FieldCard({ title, note, position, children }: FieldCardProps) {
  return (
    <Card
      data-field={position}
      className="scroll-mt-1 p-3.5! transition-colors focus-within:border-brand/60"
      // Otherwise, the press would take the focus from the current field and close the keyboard.
      onMouseDown={(event) => {
        if (event.target !== event.currentTarget) return;
        event.preventDefault();
        event.currentTarget.querySelector<HTMLElement>("[contenteditable=true]")?.focus();
      }}
    >
      <h2 className="pointer-events-none mb-1 font-bold text-muted text-xs">{title}</h2>
      {children}
      {note && <p className="mt-1.5 text-muted text-xs">{note}</p>}
    </Card>
  );
}

interface FoldedFieldProps {
  label: string;
  text: string;
  position: number;
  onUnfold: () => void;
}

/** A collapsed field, which opens with a tap. */
export function FoldedField({ label, text, position, onUnfold }: FoldedFieldProps) {
  const card = useRef<HTMLDivElement>(null);
  return (
    <div ref={card} data-field={position}>
      <button
        type="button"
        aria-expanded={false}
        onClick={() => {
          const { parentElement } = card.current!;
          flushSync(onUnfold);
          parentElement
            ?.querySelector<HTMLElement>(`[data-field="${position}"] [contenteditable=true]`)
            ?.focus();
        }}
        className="flex min-h-11 w-full items-center gap-2 rounded-2xl border border-line/70 bg-surface px-3.5 text-left text-sm"
      >
        <span className="shrink-0 font-bold text-muted text-xs">{label}</span>
        <span className="min-w-0 flex-1 truncate">{text}</span>
        <UnfoldIcon className="text-lg text-muted" />
      </button>
    </div>
  );
}
