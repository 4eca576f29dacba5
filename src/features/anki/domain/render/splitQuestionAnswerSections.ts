import { isBlankHtml } from "../../../../core/text/html";
import { type CardSide, firstFilledField, splitAtAnswerRule } from "./CardSide";
import type { QaContentToken } from "./contentTokens";

/** A side as one token, with question and answer apart. */
export function splitQuestionAnswerSections(side: CardSide): QaContentToken {
  const { question, answer } = sectionsOf(side);
  return {
    kind: "qa",
    questionTokens: side.parse(question),
    answerTokens: side.parse(answer),
    questionHtml: question.trim() || undefined,
    answerHtml: answer.trim() || undefined,
  };
}

function sectionsOf({ html, questionHtml, fieldValues }: CardSide): { question: string; answer: string } {
  if (questionHtml === undefined) return { question: html, answer: "" };
  const sections = splitAtAnswerRule(html) ?? splitAfterQuestion(html, questionHtml);
  if (!isBlankHtml(sections.answer)) return sections;
  const back = firstFilledField(fieldValues, ["Back", "背面", "答案", "Answer", "Back Extra"]);
  return { ...sections, answer: back ?? "" };
}

/** Without a line between them, the answer is all that follows a repeated question. */
function splitAfterQuestion(html: string, questionHtml: string): { question: string; answer: string } {
  const isRepeated = questionHtml.trim() !== "" && html.startsWith(questionHtml);
  return isRepeated
    ? { question: questionHtml, answer: html.slice(questionHtml.length) }
    : { question: "", answer: html };
}
