import { useMemo, useState } from "react";
import { useText } from "../../core/ui/useText";
import { isRightChoice } from "../render/isRightChoice";
import { CardSideContext, nothingPicked, quietSide, withPicked } from "../render/view/media/CardSideContext";
import { ChoiceOptionGroup } from "../render/view/native/ChoiceOptionGroup";
import { texts } from "../render/view/native/texts";
import { AnswerText } from "./AnswerText";
import { type ExpansionSection, parseExpansionSections } from "./expansionSections";

interface ExpansionTextProps {
  /** The AI is still writing the answer. */
  isGrowing?: boolean;
  children: string;
}

/** Shows an AI's answer. Its practice questions can be answered once it is complete. */
export function ExpansionText({ isGrowing, children }: ExpansionTextProps) {
  const sections = useMemo((): ExpansionSection[] => parseExpansionSections(children), [children]);
  return sections.map((section, index) =>
    section.options ? (
      // Until the answer is complete, the correct option may be unknown.
      <div key={`${index}`} inert={isGrowing}>
        <Question section={section} options={section.options} />
      </div>
    ) : (
      <AnswerText key={`${index}`}>{section.text}</AnswerText>
    ),
  );
}

interface QuestionProps {
  section: ExpansionSection;
  options: NonNullable<ExpansionSection["options"]>;
}

/** A `ref` for a text that replaces the focused button. */
const takeFocus = (element: HTMLElement | null) => element?.focus({ preventScroll: true });

function Question({ section: { text, explanation }, options }: QuestionProps) {
  const say = useText();
  const [picked, setPicked] = useState(nothingPicked);
  const right = options.filter(({ isCorrect }) => isCorrect).map(({ label }) => label);
  return (
    <section>
      {text.trim() && <AnswerText>{text}</AnswerText>}
      <CardSideContext
        value={{
          ...quietSide,
          picked,
          onOptionSelected: (option) => setPicked((now) => withPicked(now, option, options)),
        }}
      >
        <ChoiceOptionGroup options={options} />
      </CardSideContext>
      {picked.isSettled && right.length > 0 && (
        // The options only show it by their colours.
        <p ref={takeFocus} tabIndex={-1} className="sr-only">
          {say(isRightChoice(options, picked.labels) ? texts.correct : texts.incorrect)}
          <br />
          {say(texts.correctAnswer(right.join(", ")))}
        </p>
      )}
      {picked.isSettled && explanation && <AnswerText>{explanation}</AnswerText>}
    </section>
  );
}
