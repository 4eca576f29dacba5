import type { ReactNode } from "react";
import type { Text } from "../../../../core/text/Text";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import { useCardSide } from "../media/CardSideContext";

const apart = "not-first:mt-4 not-first:border-line not-first:border-t not-first:pt-4";

interface QaSectionHeaderProps {
  letter: "Q" | "A";
  caption: Text;
  children: ReactNode;
}

/** The question or the answer of a card, with its heading. */
export function QaSectionHeader({ letter, caption, children }: QaSectionHeaderProps) {
  const say = useText();
  const { isPreview } = useCardSide();
  const isQuestion = letter === "Q";
  if (isPreview) return children;
  return (
    <section className={classes("card-section", apart)} data-card-answer={isQuestion ? undefined : ""}>
      <h2
        className={classes(
          "mb-1.5 flex items-center gap-1.5 font-bold text-xs",
          isQuestion ? "text-brand" : "text-success",
        )}
      >
        <span
          aria-hidden
          className={classes(
            "flex size-5 items-center justify-center rounded-full font-extrabold text-[0.6875rem]",
            isQuestion ? "bg-brand-soft" : "bg-success-soft",
          )}
        >
          {letter}
        </span>
        {say(caption)}
      </h2>
      {children}
    </section>
  );
}

interface SectionBoxProps {
  caption: Text;
  children: ReactNode;
}

export function AnswerSectionBox({ caption, children }: SectionBoxProps) {
  const say = useText();
  return (
    <section className={apart}>
      <h2 className="mb-1.5 font-bold text-brand text-xs">{say(caption)}</h2>
      {children}
    </section>
  );
}

export function ExplanationSectionBox({ caption, children }: SectionBoxProps) {
  const say = useText();
  return (
    <section className="my-2 rounded-2xl border border-line bg-raised/40 px-3.5 py-3 text-[0.9375em]">
      <h2 className="mb-1 font-bold text-muted text-xs">{say(caption)}</h2>
      {children}
    </section>
  );
}
