import { parseIntSet } from "../../core/text/cloze";
import {
  attributeOf,
  findElements,
  type HtmlElement,
  hasClass,
  isBlankHtml,
  parseHtml,
  replaceTags,
  textOf,
} from "../../core/text/html";
import { type CardSide, firstFilledField, type SideSections, splitAtAnswerRule } from "./CardSide";
import { type ClozeBlank, type ContentToken, sourceOf } from "./contentTokens";
import type { FieldValues } from "./renderTemplate";

export function hasClozeMarkup(html: string): boolean {
  return /class=["']cloze(?:-inactive)?["']|cloze-typeans/.test(html);
}

/** Parses a side with cloze blanks. An answer side also gets the typed answers and the note's extra field. */
export function promoteClozeTokens(side: CardSide): ContentToken[] {
  if (side.questionHtml === undefined) return groupCloze(side.html, side);
  const { question, answer } = splitAtAnswerRule(side.html) ??
    splitAtExtra(side) ?? { question: side.html, answer: "" };
  const answerTokens = hasClozeMarkup(answer) ? groupCloze(answer, side) : extraTokens(answer, side);
  return [...groupCloze(question, side), ...answerTokens];
}

function groupCloze(html: string, { parse }: CardSide): ContentToken[] {
  if (!hasClozeMarkup(html)) return parse(html);
  const { text, comparisons } = takeComparisons(html);
  const tokens = parse(text);
  const visibleSources = tokens.filter((token) => token.kind !== "tts").map(sourceOf);
  const group: ContentToken = {
    kind: "clozeGroup",
    html: text,
    tokens,
    blanks: findElements(parseHtml(visibleSources.join("")), isBlank).map(readBlank),
    style: "capsule",
    hasTypeAnswer: html.includes("typeans"),
  };
  const hasTyped = comparisons.some((comparison) => comparison.includes("<span"));
  return hasTyped ? [group, { kind: "typeAnswerResult", comparisons }] : [group];
}

/** Replaces comparisons with the right answers, and returns them separately: they would break up the text. */
function takeComparisons(html: string): { text: string; comparisons: string[] } {
  const comparisons: string[] = [];
  const result =
    /<span class="cloze-typeans-result" (data-ordinal="[^"]*")[^>]*><code id=typeans>(.*?)<\/code><\/span>/gs;
  const text = html.replace(result, (_, ordinals: string, comparison: string) => {
    comparisons.push(comparison);
    const expected = comparison.split("<br>").at(-1)!;
    return `<span class="cloze" ${ordinals}>${replaceTags(expected, "")}</span>`;
  });
  return { text, comparisons };
}

const blankClasses = ["cloze", "cloze-inactive", "cloze-typeans"];

function isBlank(element: HtmlElement): boolean {
  return blankClasses.some((name) => hasClass(element, name));
}

function readBlank(element: HtmlElement): ClozeBlank {
  const text = textOf([element]).trim();
  const active = !hasClass(element, "cloze-inactive");
  const read = (name: string) => (active && attributeOf(element, name)) || text;
  return {
    ords: parseIntSet(attributeOf(element, "data-ordinal")),
    ans: read("data-cloze"),
    hint: (active && read("data-hint")) || "[...]",
    active,
  };
}

const extraField = (fieldValues: FieldValues) =>
  firstFilledField(fieldValues, [
    "Back Extra",
    "Extra",
    "Back_Extra",
    "解析",
    "Explanation",
    "补充",
    "笔记",
  ]) ?? "";

/** For templates that add the note's extra field without a line before it. */
function splitAtExtra({ html, fieldValues }: CardSide): SideSections | undefined {
  const extra = extraField(fieldValues);
  const start = extra ? html.lastIndexOf(extra) : -1;
  const [question, answer] = [html.slice(0, start), html.slice(start)];
  const isOwnPart = start > 0 && />\s*$/.test(question) && /^\s*(?:<|$)/.test(answer.slice(extra.length));
  return isOwnPart && !hasClozeMarkup(answer) ? { question, answer } : undefined;
}

/** The content below the line or, if the template adds none, the note's extra field. */
function extraTokens(answer: string, { html, fieldValues, parse }: CardSide): ContentToken[] {
  const field = extraField(fieldValues);
  const extra = isBlankHtml(answer) && !html.includes(field) ? field : answer;
  return isBlankHtml(extra) ? [] : [{ kind: "clozeExtra", html: extra.trim(), tokens: parse(extra) }];
}
