/*
 * Draws a choice question from the strings of its editor: the stem, the options with the right
 * ones marked, and the explanation. The panel keeps no state, so a render works out the right
 * labels again from the options and the answer. Each piece of HTML goes through htmlOr, which puts
 * a muted caption where nothing is written, and Section frames the result under a badge and a
 * title.
 */
import type { ReactNode } from "react";
import { correctChoiceLabels, foldChoiceLabel } from "../../../../../core/text/choice";
import type { Text } from "../../../../../core/text/Text";
import { classes } from "../../../../../core/ui/classes";
import { useText } from "../../../../../core/ui/useText";
import { Chip } from "../../../../../core/ui/widgets/Chip";
import { NativeHtmlText } from "./FlowText";
import { texts } from "./texts";

interface ChoicePreviewPanelProps {
  /** HTML, as the editor has it. */
  question: string;
  options: readonly { label: string; text: string }[];
  /** The letters of the right ones. */
  answer: string;
  explanation: string;
}

/**
 * Stands in for an empty option list, so a question just begun shows rows A to D, each with the
 * caption for an empty option.
 */
const emptyOptions = ["A", "B", "C", "D"].map((label) => ({ label, text: "" }));

/** How a choice question will be read, shown while it is written. */
export function ChoicePreviewPanel({ question, options, answer, explanation }: ChoicePreviewPanelProps) {
  const say = useText();
  const shownOptions = options.length ? options : emptyOptions;
  // The option's HTML is passed on as contentHtml too. The result is searched with folded labels
  // below.
  const right = correctChoiceLabels(
    shownOptions.map((option) => ({ ...option, contentHtml: option.text })),
    answer,
  );
  // White space alone counts as nothing written, but markup without words, such as a lone line
  // break, is still drawn as HTML.
  const htmlOr = (html: string, instead: Text) =>
    html.trim() ? <NativeHtmlText html={html} /> : <p className="text-muted">{say(instead)}</p>;
  return (
    <div className="flex flex-col gap-4">
      <Section badge={texts.stemBadge} title={texts.stem}>
        {htmlOr(question, texts.empty)}
      </Section>
      <Section badge={texts.optionsBadge} title={texts.optionsAndAnswer}>
        <ul className="flex flex-col gap-2">
          {shownOptions.map((option, index) => {
            // The list is compared by exact value, so the label has to be folded first. Two
            // options with the same label are both marked.
            const isRight = right.includes(foldChoiceLabel(option.label));
            return (
              <li
                key={index}
                className={classes(
                  "flex items-center gap-2.5 rounded-xl border px-3 py-2.5",
                  isRight ? "border-brand bg-brand-soft font-semibold" : "border-line",
                )}
              >
                <span
                  className={classes(
                    "flex size-6.5 shrink-0 items-center justify-center rounded-full font-bold text-xs",
                    isRight ? "bg-brand text-on-brand" : "bg-raised text-muted",
                  )}
                >
                  {option.label}
                </span>
                <div className="min-w-0 flex-1">{htmlOr(option.text, texts.emptyOption)}</div>
                {isRight && <Chip tone="brand">{say(texts.correctAnswerCaption)}</Chip>}
              </li>
            );
          })}
        </ul>
      </Section>
      <Section badge={texts.explanationBadge} title={texts.answerExplanation}>
        {htmlOr(explanation, texts.noExplanation)}
      </Section>
    </div>
  );
}

/**
 * The badge is hidden from screen readers, which leaves the title as the heading's spoken text.
 */
function Section({ badge, title, children }: { badge: Text; title: Text; children: ReactNode }) {
  const say = useText();
  return (
    <section className="card-view rounded-2xl border border-line bg-surface px-4 py-3">
      <h3 className="mb-2 flex items-center gap-2 font-bold text-sm">
        <span
          aria-hidden
          className="flex size-5.5 items-center justify-center rounded-lg bg-brand-soft text-brand text-xs"
        >
          {say(badge)}
        </span>
        {say(title)}
      </h3>
      {children}
    </section>
  );
}
