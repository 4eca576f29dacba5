import "katex/dist/katex.min.css";
import { useLayoutEffect, useRef } from "react";
import { classes } from "../../../../core/ui/classes";
import { drawFormula } from "./drawFormula";

export interface FormulaViewProps {
  latex: string;
  isInline: boolean;
}

/** A formula, or its source in red if it is invalid. Loaded with the first card that has one. */
export function FormulaView({ latex, isInline }: FormulaViewProps) {
  const place = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const element = place.current;
    if (!element) return;
    try {
      element.replaceChildren(...drawFormula(latex, isInline).childNodes);
      element.removeAttribute("data-failed");
    } catch {
      element.textContent = isInline ? `\\(${latex}\\)` : `\\[${latex}\\]`;
      element.setAttribute("data-failed", "");
    }
  }, [latex, isInline]);
  return (
    <span
      ref={place}
      className={classes(
        "data-failed:text-[0.9em] data-failed:text-danger",
        !isInline && "block max-w-full overflow-x-auto overflow-y-hidden py-1 text-center",
      )}
    />
  );
}
