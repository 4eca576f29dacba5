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
import { readableFormula } from "../../core/text/readableFormula";
import { removeSoundTags } from "../../core/text/removeSoundTags";
import { stripHtmlToSummary } from "../../core/text/stripHtmlToSummary";
import type { Text } from "../../core/text/Text";
import { templateWords } from "../notetypes/notetypeDisplayName";
import { askedMask } from "../render/askedMask";
import { splitAtRepeatedQuestion } from "../render/CardSide";
import { splitComparison } from "../render/view/native/splitComparison";
import type { DailyCardItem } from "./DailyCardItem";
import { texts } from "./texts";

/** Knows the learner's language. */
type Say = (text: Text) => string;

/** What a screen reader says when a side comes into view. */
export function spokenSide(item: SpokenItem, isBack: boolean, say: Say): string {
  const nodes = parseHtml(removeSoundTags(spokenHtml(item, isBack, say)));
  const replace = (element: HtmlElement, words: string) => {
    element.tagName = "span";
    element.nodeName = "span";
    element.childNodes = parseHtml(escapeHtml(words));
  };
  for (const element of findElements(nodes, isAnswerPlace)) {
    if (element.tagName === "code") {
      // Signs that compare what was typed are for eyes.
      const { typed, correct } = splitComparison(innerHtml(element));
      replace(element, (correct.length > 0 ? correct : typed).map(({ text }) => text).join(""));
    } else {
      const hint = stripHtmlToSummary(attributeOf(element, "data-hint") ?? "");
      replace(element, say(texts.blank(/^\[?(\.\.\.|…)?\]?$/.test(hint) ? "" : hint)));
    }
  }
  // A side may be nothing else.
  for (const picture of findElements(nodes, ({ tagName }) => tagName === "img"))
    replace(picture, ` ${attributeOf(picture, "alt") || say(texts.picture)} `);
  const words = stripHtmlToSummary(outerHtml(nodes));
  const asked = isBack ? [] : askedMasks(item).flatMap((mask) => [say(askedMask(mask)), mask.text]);
  return [words.replace(formula, (_, latex: string) => readableFormula(latex)), ...asked]
    .filter(Boolean)
    .join(" ");
}

const formula = /\\[([](.+?)\\[)\]]/g;

/** A comparison on the back, and what is hidden or to be typed on the front. */
const isAnswerPlace = (element: HtmlElement) =>
  attributeOf(element, "id") === "typeans" ||
  (hasClass(element, "cloze") && !!attributeOf(element, "data-hint"));

type SpokenItem = Pick<DailyCardItem, "rendered">;

/** Of a masked picture. What is written on them belongs to the question. */
export function askedMasks({ rendered }: SpokenItem): OcclusionShape[] {
  const asked = rendered.questionHtml.match(/<div class="cloze"[^<>]*data-io-data=[^<>]*>/g) ?? [];
  return occlusionShapesFromDivs(asked.join("")).map(withBoundsOfPoints);
}

/** The part of a side that is for ears, too. A question that the back repeats was heard before. */
export function spokenHtml({ rendered }: SpokenItem, isBack: boolean, say: Say): string {
  const { questionHtml, answerHtml } = rendered;
  const html = isBack
    ? say(templateWords(splitAtRepeatedQuestion(answerHtml, questionHtml).answer))
    : questionHtml;
  return /<(?:script|style|rt)\b|class="hint"|display:\s*none/i.test(html)
    ? outerHtml(withoutElements(parseHtml(html), isSilent))
    : html;
}

/** Hints wait to be asked for, scripts of a deck are not for people, and small letters say how the large ones sound. */
const isSilent = (element: HtmlElement) =>
  ["script", "style", "rt", "rp"].includes(element.tagName) ||
  attributeOf(element, "class") === "hint" ||
  /display:\s*none/i.test(attributeOf(element, "style") ?? "");
