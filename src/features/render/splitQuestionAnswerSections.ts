import { answerSideSections, type CardSide } from "./CardSide";
import type { QaContentToken } from "./contentTokens";

/** Returns a side as one token, with question and answer separated. */
export function splitQuestionAnswerSections(side: CardSide): QaContentToken {
  const isQuestionSide = side.questionHtml === undefined;
  const { question, answer } = isQuestionSide
    ? { question: side.html, answer: "" }
    : answerSideSections(side);
  return {
    kind: "qa",
    questionTokens: side.parse(question),
    answerTokens: side.parse(answer),
    questionHtml: question.trim() || undefined,
    answerHtml: answer.trim() || undefined,
  };
}
