import { lazy, Suspense } from "react";
import type { FormulaViewProps } from "./FormulaView";

const FormulaView = lazy(() => import("./FormulaView").then((module) => ({ default: module.FormulaView })));

/** A formula in its place in the text. Its source stands there while the first one is being prepared. */
export function Formula(props: FormulaViewProps) {
  return (
    <Suspense fallback={<span className="text-muted">{props.latex}</span>}>
      <FormulaView {...props} />
    </Suspense>
  );
}
