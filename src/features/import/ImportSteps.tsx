import CheckIcon from "~icons/material-symbols/check-rounded";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { texts } from "./texts";

const steps = [texts.selectFile, texts.confirm, texts.completed];

/** Shows the steps of an import, and which one is current. */
export function ImportSteps({ current }: { current: 0 | 1 | 2 }) {
  const say = useText();
  return (
    <ol className="flex items-start justify-center pt-2 pb-1">
      {steps.map((step, index) => {
        const isDone = index < current;
        const isReached = index <= current;
        return (
          <li
            key={step.en}
            aria-current={index === current ? "step" : undefined}
            className="relative flex w-26 flex-col items-center gap-1.5 text-center"
          >
            {index > 0 && (
              <span
                aria-hidden
                className={classes(
                  "-translate-x-1/2 absolute top-4 left-0 h-0.5 w-10 rounded-full",
                  isReached ? "bg-brand" : "bg-line",
                )}
              />
            )}
            <span
              aria-hidden
              className={classes(
                "flex size-8 items-center justify-center rounded-full border font-bold text-sm transition-colors",
                isReached ? "border-brand bg-brand text-on-brand" : "border-line text-muted",
              )}
            >
              {isDone ? <CheckIcon /> : index + 1}
            </span>
            <span className={classes("text-xs", isReached ? "font-bold" : "text-muted")}>{say(step)}</span>
          </li>
        );
      })}
    </ol>
  );
}
