import { attributeOf, findElements, parseHtml } from "../../../core/text/html";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import { isTypedAnswerRight } from "../../../core/text/typedAnswer";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { joinTypedTexts } from "../../render/joinTypedTexts";

/** A blank on the front of a card, which the learner fills in by typing. */
export interface TypeInBlank {
  /** HTML. */
  readonly expected: string;
  readonly hint?: string;
}

/** Returns the blanks in their order on the card. Cards without typing have none. */
export function typeInBlanks({ rendered, fieldValues }: DailyCardItem): TypeInBlank[] {
  const html = rendered.questionHtml;
  if (!html.includes("typeans")) return [];
  return findElements(parseHtml(html), (element) => attributeOf(element, "id") === "typeans").map((box) => {
    const field = attributeOf(box, "data-field") ?? attributeOf(box, "data-field-name");
    const expected = attributeOf(box, "data-cloze") ?? fieldValues.get(field ?? "") ?? "";
    return { expected, hint: stripHtmlToSummary(attributeOf(box, "data-hint") ?? "") || undefined };
  });
}

export interface CheckedAnswer {
  /** Whether every blank is right. `undefined` if only the learner can judge that. */
  readonly isCorrect: boolean | undefined;
  /** For `withTypedAnswer`: the card's back then shows the comparison. */
  readonly typedAnswer: string;
}

/** `answers` has one text for each of the card's blanks. */
export function checkTypedAnswers(item: DailyCardItem, answers: readonly string[]): CheckedAnswer {
  const checked = typeInBlanks(item).map(({ expected }, index) => {
    const typed = answers[index]?.trim() ?? "";
    return { typed, isRight: isTypedAnswerRight({ expectedHtml: expected, typed }) };
  });
  const isWrong = checked.length === 0 || checked.some(({ isRight }) => isRight === false);
  return {
    isCorrect: isWrong ? false : checked.every(({ isRight }) => isRight) || undefined,
    typedAnswer: joinTypedTexts(checked.map(({ typed }) => typed)),
  };
}
