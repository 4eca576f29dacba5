import type { ReactNode } from "react";
import { Card } from "../../core/ui/widgets/Card";

interface FigureTileProps {
  icon: ReactNode;
  /** CSS classes for the colours of the icon. */
  look: string;
  label: string;
  /** Shown small after the figure. */
  unit?: string;
  /** Explains what the figure counts, if `label` does not. */
  meaning?: string;
  children: ReactNode;
}

/** One figure within a `dl`. Figures side by side are aligned, even if one has a longer text. */
export function FigureTile({ icon, look, label, unit, meaning, children }: FigureTileProps) {
  return (
    <Card className="row-span-2 grid min-w-0 grid-rows-subgrid p-3.5">
      <dt className="flex items-start justify-between gap-1 text-muted text-sm">
        <span className="min-w-0">{label}</span>
        <span
          aria-hidden
          className={`@max-[16rem]:hidden flex size-7 shrink-0 items-center justify-center rounded-lg text-base ${look}`}
        >
          {icon}
        </span>
      </dt>
      <dd className="font-black text-2xl tabular-nums">
        {children} {unit && <span className="font-medium text-muted text-xs">{unit}</span>}
        {meaning && <span className="block font-medium text-muted text-xs">{meaning}</span>}
      </dd>
    </Card>
  );
}

export function FigureGrid({ children }: { children: ReactNode }) {
  return <dl className="@container grid grid-cols-2 gap-3">{children}</dl>;
}
