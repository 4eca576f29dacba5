import { useMemo, useState } from "react";
import { CardSideContext, nothingPicked, quietSide, withPicked } from "../render/view/media/CardSideContext";
import { ChoiceOptionGroup } from "../render/view/native/ChoiceOptionGroup";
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

function Question({ section: { text, explanation }, options }: QuestionProps) {
  const [picked, setPicked] = useState(nothingPicked);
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
      {picked.isSettled && explanation && <AnswerText>{explanation}</AnswerText>}
    </section>
  );
}
