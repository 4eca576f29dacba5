import { attributeOf, findElements, parseHtml } from "../../../core/text/html";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import { isTypedAnswerRight } from "../../../core/text/typedAnswer";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { joinTypedTexts } from "../../render/joinTypedTexts";

/** One place on a card's front that asks for typing. */
export interface TypeInBlank {
  /** HTML. */
  readonly expected: string;
  readonly hint?: string;
}

/** In the order in which they stand; none on a card that is answered in the head. */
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
  /** Every blank is right. Nothing where only the learner can tell. */
  readonly isCorrect: boolean | undefined;
  /** For `withTypedAnswer`: the card's back then compares it. */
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
