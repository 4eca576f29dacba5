import type { ReactNode } from "react";
import { Card } from "../../../core/ui/widgets/Card";

interface FieldCardProps {
  /** Names the field on the page, for the eye and for scripts that look for it. */
  title: ReactNode;
  note?: ReactNode;
  /** Which field of the note it is. */
  position?: number;
  children: ReactNode;
}

/** The frame around one field of a note. A tap anywhere in it begins to write. */
export function FieldCard({ title, note, position, children }: FieldCardProps) {
  return (
    <Card
      data-field={position}
      className="scroll-mt-1 p-3.5! transition-colors focus-within:border-brand/60"
      // The press itself would take the keyboard away from any field.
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
