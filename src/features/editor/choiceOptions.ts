import { findOptionPlaces, foldChoiceLabel, optionLetter } from "../../core/text/choice";
import { correctChoiceLabels } from "../../core/text/correctChoiceLabels";
import { isBlankHtml } from "../../core/text/html";

/** The options of a choice question, as they are edited. */
export interface OptionRows {
  /** HTML, without the labels. */
  readonly texts: readonly string[];
  /** What stood before each of them and behind the last, as long as they are still the same ones. */
  readonly frame?: { readonly leads: readonly string[]; readonly tail: string };
}

export const fewestOptions = 2;
export const mostOptions = 8;

const padded = (texts: readonly string[], length: number) => [
  ...texts,
  ...Array.from({ length: Math.max(length - texts.length, 0) }, () => ""),
];

/** A new question begins with four empty options. */
export function readOptions(html: string): OptionRows {
  if (isBlankHtml(html)) return { texts: padded([], 4) };
  const { places, hasLabels } = findOptionPlaces(html);
  const texts = places.map(({ start, end }) => html.slice(start, end));
  if (!hasLabels) return { texts: padded(texts, fewestOptions) };
  const leads = places.map(({ start }, index) => html.slice(places[index - 1]?.end ?? 0, start));
  return {
    texts: padded(texts, fewestOptions),
    frame: { leads, tail: html.slice(places.at(-1)?.end ?? 0) },
  };
}

/** Each on a line of its own, with its label. Empty ones at the end are left out, unless they are in the field already. */
export function writeOptions({ texts, frame }: OptionRows): string {
  const filled = texts.findLastIndex((text) => !isBlankHtml(text)) + 1;
  const count = Math.max(filled, frame?.leads.length ?? 0);
  const lines = texts.slice(0, count).map((text, index) => {
    const lead = frame?.leads[index] ?? `${index === 0 ? "" : "<br>\n"}${optionLetter(index)}. `;
    return lead + text;
  });
  return lines.join("") + (frame?.tail ?? "");
}

export function withOption({ texts, frame }: OptionRows, index: number, text: string): OptionRows {
  const list = readOptions(text);
  const count = list.frame?.leads.length ?? 0;
  // "A. 4", "B. 7" and so on, pasted at once, go to a row each where there is room.
  if (count > 1 && texts.slice(index + 1, index + count).every(isBlankHtml))
    return { texts: texts.toSpliced(index, count, ...list.texts) };
  // Any other line end would begin another option.
  return { texts: texts.with(index, text.replace(/<br\b[^>]*>\s*|\n/gi, " ")), frame };
}

/** The letters of the right options, "A,C", out of whatever the answer field says. */
export function readChoiceAnswer(rows: OptionRows, html: string): string[] {
  const options = rows.texts.map((text, index) => ({ label: optionLetter(index), text, contentHtml: text }));
  const found = correctChoiceLabels(options, html);
  // While the options are still empty, an answer is nothing but letters.
  const letters =
    found.length > 0 ? found : (/^\s*[A-Z](?:[\s,]+[A-Z])*\s*$/i.test(html) && html.match(/[A-Z]/gi)) || [];
  const labels = options.map(({ label }) => label);
  return [...new Set(letters.map(foldChoiceLabel))].filter((letter) => labels.includes(letter)).sort();
}

interface Choice {
  readonly rows: OptionRows;
  readonly answer: readonly string[];
}

/** Takes options away; the others move up, and the right ones stay right. */
export function withoutOptions(
  { rows, answer }: Choice,
  isGone: (text: string, index: number) => boolean,
): Choice {
  const kept = [...rows.texts.keys()].filter((index) => !isGone(rows.texts[index]!, index));
  if (kept.length === rows.texts.length) return { rows, answer };
  return {
    rows: { texts: kept.map((index) => rows.texts[index]!) },
    answer: kept.flatMap((index, place) => (answer.includes(optionLetter(index)) ? optionLetter(place) : [])),
  };
}

/** Every line begins with a letter and a sign, and the answer is nothing but letters: "a dog" is no option. */
export function looksLikeChoice(options = "", answer = ""): boolean {
  const { places, hasLabels } = findOptionPlaces(options);
  return hasLabels && places.length >= 2 && /^[A-D](?:[\s,，、]*[A-D])*$/i.test(answer.trim());
}
