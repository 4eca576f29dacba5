import {
  attributeOf,
  type HtmlElement,
  outerHtml,
  parseHtml,
  withoutElements,
} from "../../../core/text/html";
import { removeSoundTags } from "../../../core/text/removeSoundTags";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import { splitAtRepeatedQuestion } from "../../anki/domain/render/CardSide";
import type { DailyCardItem } from "./DailyCardItem";

/** What a screen reader says when a side comes into view. A question that the back repeats was heard before. */
export function spokenSide({ rendered }: Pick<DailyCardItem, "rendered">, isBack: boolean): string {
  const { questionHtml, answerHtml } = rendered;
  const html = isBack ? splitAtRepeatedQuestion(answerHtml, questionHtml).answer : questionHtml;
  return stripHtmlToSummary(removeSoundTags(withoutUnseen(html)));
}

/** Hints wait to be asked for, and scripts of a deck are not for people. */
function withoutUnseen(html: string): string {
  return /<(?:script|style)\b|display:\s*none/i.test(html)
    ? outerHtml(withoutElements(parseHtml(html), isUnseen))
    : html;
}

const isUnseen = (element: HtmlElement) =>
  ["script", "style"].includes(element.tagName) ||
  /display:\s*none/i.test(attributeOf(element, "style") ?? "");
