import { attributeOf, type HtmlElement, outerHtml, parseHtml, withoutElements } from "../../core/text/html";
import { removeSoundTags } from "../../core/text/removeSoundTags";
import { stripHtmlToSummary } from "../../core/text/stripHtmlToSummary";
import { splitAtRepeatedQuestion } from "../anki/domain/render/CardSide";
import type { DailyCardItem } from "./DailyCardItem";

/** What a screen reader says when a side comes into view. */
export const spokenSide = (item: SpokenItem, isBack: boolean): string =>
  stripHtmlToSummary(removeSoundTags(spokenHtml(item, isBack)));

type SpokenItem = Pick<DailyCardItem, "rendered">;

/** The part of a side that is for ears, too. A question that the back repeats was heard before. */
export function spokenHtml({ rendered }: SpokenItem, isBack: boolean): string {
  const { questionHtml, answerHtml } = rendered;
  const html = isBack ? splitAtRepeatedQuestion(answerHtml, questionHtml).answer : questionHtml;
  return /<(?:script|style|rt)\b|class="hint"|display:\s*none/i.test(html)
    ? outerHtml(withoutElements(parseHtml(html), isSilent))
    : html;
}

/** Hints wait to be asked for, scripts of a deck are not for people, and small letters say how the large ones sound. */
const isSilent = (element: HtmlElement) =>
  ["script", "style", "rt", "rp"].includes(element.tagName) ||
  attributeOf(element, "class") === "hint" ||
  /display:\s*none/i.test(attributeOf(element, "style") ?? "");
