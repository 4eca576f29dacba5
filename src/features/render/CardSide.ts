import { isBlankHtml } from "../../core/text/html";
import type { FlowToken } from "./contentTokens";
import type { FieldValues } from "./renderTemplate";

/** A rendered side, before it is parsed into tokens. */
export interface CardSide {
  readonly html: string;
  readonly fieldValues: FieldValues;
  /** The HTML of the question side. Only set for an answer side. */
  readonly questionHtml?: string;
  /** Parses HTML of this side into tokens. */
  readonly parse: (html: string) => FlowToken[];
}

/** Returns the text of the first of these fields that is not empty. */
export function firstFilledField(fieldValues: FieldValues, names: readonly string[]): string | undefined {
  return names.map((name) => fieldValues.get(name)?.trim()).find(Boolean);
}

export interface SideSections {
  readonly question: string;
  readonly answer: string;
}

/** Splits an answer side at its `<hr id=answer>`, or else at its first `<hr>`. */
export function splitAtAnswerRule(html: string): SideSections | undefined {
  const rule = /<hr\b[^<>]*\bid=["']?answer\b[^<>]*>/i.exec(html) ?? /<hr\b[^<>]*>/i.exec(html);
  if (!rule) return undefined;
  const question = html.slice(0, rule.index);
  return { question, answer: openBoxes(question) + html.slice(rule.index + rule[0].length) };
}

/** Deeper than in any real template. */
const maxOpenBoxes = 50;

/**
 * Returns the start tags of boxes that a template opens before the line and closes after it. The answer gets
 * them too, or the rules of the style sheet for these boxes would not match it.
 */
function openBoxes(html: string): string {
  const open: string[] = [];
  for (const [tag, end] of html.matchAll(/<(\/?)(?:div|section|main|article)\b[^<>]*>/gi)) {
    if (end) open.pop();
    else open.push(tag);
    if (open.length > maxOpenBoxes) return "";
  }
  return open.join("");
}

/** Splits an answer side after the question that it may begin with. */
export function splitAtRepeatedQuestion(html: string, questionHtml: string): SideSections {
  const side = html.trimStart();
  const question = questionHtml.trim();
  const answer = side.slice(question.length);
  // An answer may also just begin with the same word: "sun", "sunny".
  const isRepeated = side.startsWith(question) && /^\s*(?:<|$)/.test(answer);
  return isRepeated ? { question, answer } : { question: "", answer: html };
}

/** Splits an answer side into question and answer. If it shows no answer, the note's answer field is used. */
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
