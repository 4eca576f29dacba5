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

/** Cuts a side at the line between question and answer. */
export function splitAtAnswerRule(html: string): { question: string; answer: string } | undefined {
  const rule = /<hr\b[^>]*\bid=["']?answer\b[^>]*>/i.exec(html) ?? /<hr\b[^>]*>/i.exec(html);
  return (
    (rule && { question: html.slice(0, rule.index), answer: html.slice(rule.index + rule[0].length) }) ??
    undefined
  );
}
