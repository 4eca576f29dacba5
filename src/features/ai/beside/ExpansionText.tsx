import { useMemo, useState } from "react";
import { CardSideContext, nothingPicked } from "../../anki/domain/render/view/media/CardSideContext";
import { ChoiceOptionGroup } from "../../anki/domain/render/view/native/ChoiceOptionGroup";
import { AnswerText } from "../AnswerText";
import { type ExpansionSection, parseExpansionSections } from "./expansionSections";

/** An answer that is complete: its practice questions can be answered. */
export function ExpansionText({ children }: { children: string }) {
  const sections = useMemo(() => parseExpansionSections(children), [children]);
  return sections.map((section, index) =>
    section.options ? (
      <Question key={`${index}`} section={section} options={section.options} />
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
          isAnswerSide: false,
          isPreview: false,
          clozeOrdinal: 1,
          typedAnswer: "",
          picked,
          onOptionSelected: (option) => setPicked({ labels: [option.label], isSettled: true }),
        }}
      >
        <ChoiceOptionGroup options={options} />
      </CardSideContext>
      {picked.isSettled && explanation && <AnswerText>{explanation}</AnswerText>}
    </section>
  );
}
