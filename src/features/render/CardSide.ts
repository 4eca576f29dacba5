import { isBlankHtml } from "../../core/text/html";
import type { FlowToken } from "./contentTokens";
import type { FieldValues } from "./renderTemplate";

/** A rendered side on its way to tokens. */
export interface CardSide {
  readonly html: string;
  readonly fieldValues: FieldValues;
  /** Only on an answer side: what the question side showed. */
  readonly questionHtml?: string;
  /** Cuts HTML of this side into tokens. */
  readonly parse: (html: string) => FlowToken[];
}

/** The first of these fields that holds anything. */
export function firstFilledField(fieldValues: FieldValues, names: readonly string[]): string | undefined {
  return names.map((name) => fieldValues.get(name)?.trim()).find(Boolean);
}

export interface SideSections {
  readonly question: string;
  readonly answer: string;
}

/** Cuts an answer side at the line between question and answer. */
export function splitAtAnswerRule(html: string): SideSections | undefined {
  const rule = /<hr\b[^<>]*\bid=["']?answer\b[^<>]*>/i.exec(html) ?? /<hr\b[^<>]*>/i.exec(html);
  if (!rule) return undefined;
  const question = html.slice(0, rule.index);
  return { question, answer: openBoxes(question) + html.slice(rule.index + rule[0].length) };
}

/** Deeper than any author goes. */
const deepestBoxes = 50;

/** The boxes that a template opens before the line and closes after it: its style sheet finds the answer within them. */
function openBoxes(html: string): string {
  const open: string[] = [];
  for (const [tag, end] of html.matchAll(/<(\/?)(?:div|section|main|article)\b[^<>]*>/gi)) {
    if (end) open.pop();
    else open.push(tag);
    if (open.length > deepestBoxes) return "";
  }
  return open.join("");
}

/** Cuts an answer side behind the question that it may begin with. */
export function splitAtRepeatedQuestion(html: string, questionHtml: string): SideSections {
  const side = html.trimStart();
  const question = questionHtml.trim();
  const answer = side.slice(question.length);
  // An answer may also just begin with the same word: "sun", "sunny".
  const isRepeated = side.startsWith(question) && /^\s*(?:<|$)/.test(answer);
  return isRepeated ? { question, answer } : { question: "", answer: html };
}

/** Question and answer of an answer side. The note's own field stands in when the side shows no answer. */
export function answerSideSections({
  html,
  questionHtml = "",
  fieldValues,
}: Omit<CardSide, "parse">): SideSections {
  const sections = splitAtAnswerRule(html) ?? splitAtRepeatedQuestion(html, questionHtml);
  if (!isBlankHtml(sections.answer)) return sections;
  const back = firstFilledField(fieldValues, ["Back", "背面", "答案", "Answer", "Back Extra"]);
  return { ...sections, answer: back ?? "" };
}
