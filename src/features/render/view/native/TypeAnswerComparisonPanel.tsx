import { useMemo } from "react";
import ArrowIcon from "~icons/material-symbols/arrow-downward-rounded";
import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import { splitComparison, type TypeDiffKind, type TypeDiffSegment } from "./splitComparison";
import { texts } from "./texts";

const looks: Record<TypeDiffKind, string> = {
  good: "card-type-good",
  bad: "card-type-bad",
  missed: "card-type-missed",
  plain: "",
};

function LabelledText({ label, segments }: { label: string; segments: readonly TypeDiffSegment[] }) {
  if (segments.length === 0) return null;
  return (
    <span className="block">
      <span className="block font-semibold text-muted text-xs">{label}</span>
      <span className="whitespace-pre-wrap break-words font-medium">
        {segments.map((segment, index) => (
          <span key={index} className={looks[segment.kind]}>
            {segment.text}
          </span>
        ))}
      </span>
    </span>
  );
}

/** Shows the typed answer above the right one. `html` is the comparison from the template engine. */
export function TypeAnswerComparisonPanel({ html }: { html: string }) {
  const say = useText();
  const { typed, correct } = useMemo(() => splitComparison(html), [html]);
  const isFullyCorrect =
    typed.length > 0 && correct.length === 0 && typed.every((segment) => segment.kind === "good");
  if (isFullyCorrect) {
    return (
      <span className="my-1.5 flex flex-wrap items-center gap-x-2 rounded-xl border border-success/40 bg-success-soft px-3 py-2 text-start text-success text-xl">
        <CheckIcon className="shrink-0 text-xl" />
        <span className="shrink-0 font-bold text-sm">{say(texts.fullyCorrect)}</span>
        <span className="min-w-0 break-words font-medium">{typed.map((segment) => segment.text)}</span>
      </span>
    );
  }
  return (
    <span
      className={classes(
        "my-1.5 flex flex-col gap-1.5 rounded-xl border bg-surface px-3 py-2.5 text-start text-xl",
        typed.length > 0 && correct.length > 0 ? "border-danger/40" : "border-line",
      )}
    >
      <LabelledText label={say(texts.yourAnswer)} segments={typed} />
      {typed.length > 0 && correct.length > 0 && <ArrowIcon className="text-base text-muted" />}
      <LabelledText label={say(texts.correctAnswerCaption)} segments={correct} />
    </span>
  );
}
