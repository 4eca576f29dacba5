import { lazy, Suspense } from "react";
import type { FormulaViewProps } from "./FormulaView";

const FormulaView = lazy(() => import("./FormulaView").then((module) => ({ default: module.FormulaView })));

/** A formula within a text. Shows its source until the code for formulas is loaded. */
export function Formula(props: FormulaViewProps) {
  return (
    <Suspense fallback={<span className="text-muted">{props.latex}</span>}>
      <FormulaView {...props} />
    </Suspense>
  );
}
