import { findOptionPlaces, foldChoiceLabel, optionLetter } from "../../core/text/choice";
import { correctChoiceLabels, namesOnlyOptions } from "../../core/text/correctChoiceLabels";
import { isBlankHtml } from "../../core/text/html";

/** The options of a choice question in the editor. */
export interface OptionRows {
  /** HTML, without the labels. */
  readonly texts: readonly string[];
  /** The markup before each option and after the last one. `undefined` if there is none to keep. */
  readonly frame?: { readonly leads: readonly string[]; readonly tail: string };
}

export const minOptions = 2;
export const maxOptions = 8;

const padded = (texts: readonly string[], length: number) => [
  ...texts,
  ...Array.from({ length: Math.max(length - texts.length, 0) }, () => ""),
];

/** Parses the options of a field. An empty field has four empty options. */
export function readOptions(html: string): OptionRows {
  if (isBlankHtml(html)) return { texts: padded([], 4) };
  const { places, hasLabels } = findOptionPlaces(html);
  const texts = places.map(({ start, end }) => html.slice(start, end));
  if (!hasLabels) return { texts: padded(texts, minOptions) };
  const leads = places.map(({ start }, index) => html.slice(places[index - 1]?.end ?? 0, start));
  return {
    texts: padded(texts, minOptions),
    frame: { leads, tail: html.slice(places.at(-1)?.end ?? 0) },
  };
}

/** Writes each option on a line with its letter. Omits empty ones at the end, unless they are stored. */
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
  // A pasted list such as "A. 4", "B. 7" fills the following rows, if these are empty.
  if (count > 1 && texts.slice(index + 1, index + count).every(isBlankHtml))
    return { texts: texts.toSpliced(index, count, ...list.texts) };
  // A line break would start another option.
  return { texts: texts.with(index, text.replace(/<br\b[^>]*>\s*|\n/gi, " ")), frame };
}

/** Returns the letters of the correct options from the text of the answer field. */
export function readChoiceAnswer(rows: OptionRows, html: string): string[] {
  const named = namedLetters(rows, html);
  const letters = new Set(named.length > 0 ? named : plainLetters(html));
  return [...new Set(rows.texts.map((_, index) => optionLetter(index)))].filter((each) => letters.has(each));
}

const choiceOptionsOf = ({ texts }: OptionRows) =>
  texts.map((text, index) => ({ label: optionLetter(index), text, contentHtml: text }));

const namedLetters = (rows: OptionRows, html: string) => correctChoiceLabels(choiceOptionsOf(rows), html);

/** Returns the letters of an answer such as "A, C". They may mark options that are still empty. */
const plainLetters = (html: string) =>
  /^\s*[A-Z](?:[\s,]+[A-Z])*\s*$/i.test(html) ? html.match(/[A-Z]/gi)!.map(foldChoiceLabel) : [];

/** Parses the options. Empty ones at the end are not in their field, and are added if `answer` marks them. */
export function readMarkedOptions(html: string, answer: string): OptionRows {
  const rows = readOptions(html);
  if (namedLetters(rows, answer).length > 0) return rows;
  const letters = plainLetters(answer);
  const lastMarked = padded([], maxOptions).findLastIndex((_, index) =>
    letters.includes(optionLetter(index)),
  );
  return { ...rows, texts: padded(rows.texts, lastMarked + 1) };
}

/**
 * Returns the letters to store when the options change, or `undefined` if the answer still names the same
 * ones. An answer in words, such as "Paris", would lose its mark when that option is corrected.
 */
export function lettersToKeep(answer: string, before: OptionRows, after: OptionRows): string[] | undefined {
  // Letters would delete the reason in an answer such as "B. It is the capital."
  if (!namesOnlyOptions(choiceOptionsOf(before), answer)) return undefined;
  const letters = readChoiceAnswer(before, answer);
  const remaining = readChoiceAnswer(after, answer);
  return letters.every((letter) => remaining.includes(letter)) ? undefined : letters;
}

interface Choice {
  readonly rows: OptionRows;
  readonly answer: readonly string[];
}

/** Removes options. The others move up, and the letters of the answer follow them. */
export function withoutOptions(
  { rows, answer }: Choice,
  isGone: (text: string, index: number) => boolean,
): Choice {
  const remaining = [...rows.texts.keys()].filter((index) => !isGone(rows.texts[index]!, index));
  if (remaining.length === rows.texts.length) return { rows, answer };
  return {
    rows: { texts: remaining.map((index) => rows.texts[index]!) },
    answer: remaining.flatMap((index, place) =>
      answer.includes(optionLetter(index)) ? optionLetter(place) : [],
    ),
  };
}

/**
 * Whether the fields look like a choice question: each line has a letter and a sign, and the answer has only
 * letters. "a dog" is no option.
 */
export function looksLikeChoice(options = "", answer = ""): boolean {
  const { places, hasLabels } = findOptionPlaces(options);
  return hasLabels && places.length >= 2 && /^[A-D](?:[\s,，、]*[A-D])*$/i.test(answer.trim());
}
