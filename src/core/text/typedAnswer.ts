import { decodeEntities, replaceTags } from "./html";
import { removeSoundTags } from "./removeSoundTags";
import { sensesOf } from "./sensesOf";

/** What a learner can be asked to type: the text of a field as it is read, on one line. */
export function expectedAnswerText(fieldHtml: string): string {
  const text = removeSoundTags(fieldHtml).replace(/(?:\r?\n|<br\s*\/?>|<\/?div[^<>]*>)+/gi, " ");
  return tidyAnswer(decodeEntities(replaceTags(text, "")));
}

/** Keyboards and editors write the same accent and the same blank in different ways. */
export function tidyAnswer(text: string): string {
  return text
    .normalize("NFC")
    .replace(/\u00a0/g, " ")
    .trim();
}

/** Letters of languages that write words apart. */
const letter = String.raw`[^\P{L}\u0e00-\u0e7f\u2e80-\uffef]`;

/** What makes no difference to a reader. One after the other: some leave blanks to those below. */
const sameToReaders: readonly (readonly [RegExp, string])[] = [
  // The quotation marks and dashes of books are on no keyboard, and a Chinese one has signs of its own.
  [/[‘’ʻʼ′]/g, "'"],
  [/[“”]/g, '"'],
  [/[\u2010-\u2015\u2212]+/g, "-"],
  [/[。｡]/g, "."],
  [/、/g, ","],
  [/[《》¿¡\p{Cf}]/gu, ""],
  [/(?<=[\p{L}\d)])\^(?=\d)/gu, ""],
  [/(?<=\d),(?=\d{3}(?!\d))/g, ""],
  [/(?<=\p{L})\s*,|,(?=\s*\p{L})/gu, " "],
  [/\s+/g, " "],
  // Blanks count between words only.
  [new RegExp(String.raw`(?<!${letter})\s+|\s+(?!${letter})`, "gu"), ""],
  // The end of a sentence, but not "n!".
  [/(?<=[\p{L}.]\p{L}|[\u2e80-\uffef])[.!?]+$/u, ""],
];

/** "paris" is right for "Paris", so it must not look wrong: texts that are read the same become the same. */
export function foldAnswer(text: string): string {
  // Most answers are plain words, with nothing to exchange.
  if (/^[a-z]+(?: [a-z]+)*$/i.test(text)) return text.toLowerCase();
  // An accent that stands alone would become a blank with an accent.
  const plain = text.replace(/´/g, "'").normalize("NFKC").toLowerCase();
  return sameToReaders.reduce((folded, [sign, usual]) => folded.replace(sign, usual), plain);
}

/** Whether a typed answer is right. Nothing where only the learner can tell: "huge" may do for "big; huge". */
export function isTypedAnswerRight({
  expectedHtml,
  typed,
}: {
  expectedHtml: string;
  typed: string;
}): boolean | undefined {
  const expected = expectedAnswerText(expectedHtml);
  const given = tidyAnswer(typed);
  if (!expected || !given) return false;
  if (foldAnswer(expected) === foldAnswer(given)) return true;
  const isAmong = (one: string, senses: string[]) =>
    senses.some((sense) => foldAnswer(sense) === foldAnswer(one));
  return isAmong(given, sensesOf(expected)) || isAmong(expected, sensesOf(given)) ? undefined : false;
}
