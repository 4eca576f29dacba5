import {
  attributeOf,
  escapeHtml,
  findElements,
  type HtmlElement,
  hasClass,
  innerHtml,
  outerHtml,
  parseHtml,
  withoutElements,
} from "../../core/text/html";
import { type OcclusionShape, withBoundsOfPoints } from "../../core/text/OcclusionShape";
import { occlusionShapesFromDivs } from "../../core/text/parseImageOcclusionShapes";
import { withReadableFormulas } from "../../core/text/readableFormula";
import { removeSoundTags } from "../../core/text/removeSoundTags";
import { stripHtmlToSummary } from "../../core/text/stripHtmlToSummary";
import type { Text } from "../../core/text/Text";
import { templateWords } from "../notetypes/notetypeDisplayName";
import { splitAtRepeatedQuestion } from "../render/CardSide";
import { describeAskedMask } from "../render/describeAskedMask";
import { splitComparison } from "../render/view/native/splitComparison";
import type { DailyCardItem } from "./DailyCardItem";
import { texts } from "./texts";

/** Translates a text to the learner's language. */
type Say = (text: Text) => string;

/** Returns the text that a screen reader announces when a side comes into view. */
export function spokenSide(item: SpokenItem, isBack: boolean, say: Say): string {
  const nodes = parseHtml(removeSoundTags(spokenHtml(item, isBack, say)));
  const replace = (element: HtmlElement, words: string) => {
    element.tagName = "span";
    element.nodeName = "span";
    element.childNodes = parseHtml(escapeHtml(words));
  };
  for (const element of findElements(nodes, isAnswerPlace)) {
    if (element.tagName === "code") {
      // The marks of a comparison only help people who can see them.
      const { typed, correct } = splitComparison(innerHtml(element));
      replace(element, (correct.length > 0 ? correct : typed).map(({ text }) => text).join(""));
    } else {
      const hint = stripHtmlToSummary(attributeOf(element, "data-hint") ?? "");
      replace(element, say(texts.blank(/^\[?(\.\.\.|…)?\]?$/.test(hint) ? "" : hint)));
    }
  }
  // A side may contain nothing but a picture.
  for (const picture of findElements(nodes, ({ tagName }) => tagName === "img"))
    replace(picture, ` ${attributeOf(picture, "alt") || say(texts.picture)} `);
  const words = stripHtmlToSummary(outerHtml(nodes));
  const maskWords = isBack
    ? []
    : askedMasks(item).flatMap((mask) => [say(describeAskedMask(mask)), mask.text]);
  return [withReadableFormulas(words), ...maskWords].filter(Boolean).join(" ");
}

/** Whether it is a comparison or, on the front, a blank or an input field. */
const isAnswerPlace = (element: HtmlElement) =>
  attributeOf(element, "id") === "typeans" ||
  (hasClass(element, "cloze") && !!attributeOf(element, "data-hint"));

type SpokenItem = Pick<DailyCardItem, "rendered">;

/** Returns the masks that the question asks for. The text on them belongs to the question. */
export function askedMasks({ rendered }: SpokenItem): OcclusionShape[] {
  const maskElements = rendered.questionHtml.match(/<div class="cloze"[^<>]*data-io-data=[^<>]*>/g) ?? [];
  return occlusionShapesFromDivs(maskElements.join("")).map(withBoundsOfPoints);
}

/** Returns the parts of a side that are read out. The back leaves out the question that it repeats. */
export function spokenHtml({ rendered }: SpokenItem, isBack: boolean, say: Say): string {
  const { questionHtml, answerHtml } = rendered;
  const html = isBack
    ? say(templateWords(splitAtRepeatedQuestion(answerHtml, questionHtml).answer))
    : questionHtml;
  return /<(?:script|style|rt)\b|class="hint"|display:\s*none/i.test(html)
    ? outerHtml(withoutElements(parseHtml(html), isSilent))
    : html;
}

/** Whether an element is not read out: closed hints, scripts, and ruby text, which would repeat each word. */
const isSilent = (element: HtmlElement) =>
  ["script", "style", "rt", "rp"].includes(element.tagName) ||
  attributeOf(element, "class") === "hint" ||
  /display:\s*none/i.test(attributeOf(element, "style") ?? "");
