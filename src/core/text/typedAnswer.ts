import { decodeEntities, replaceTags } from "./html";
import { removeSoundTags } from "./removeSoundTags";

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

const plainSigns: Record<string, string> = { "‘": "'", "’": "'", "“": '"', "”": '"', "。": "." };

/**
 * "paris" is right for "Paris", so it must not look wrong. And the quotation marks and dashes of books are on no
 * keyboard, while a Chinese one has signs of its own for English, too.
 */
export function foldAnswer(text: string): string {
  return text
    .replace(/[‘’“”。]/g, (sign) => plainSigns[sign]!)
    .replace(/[！-～]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replace(/[\u2010-\u2013\u2212]/g, "-")
    .toLowerCase();
}

/** Whether an answer counts as known: letter case, kinds of signs and blanks around it do not matter. */
export function isTypedAnswerRight({
  expectedHtml,
  typed,
}: {
  expectedHtml: string;
  typed: string;
}): boolean {
  const expected = expectedAnswerText(expectedHtml);
  return expected !== "" && foldAnswer(expected) === foldAnswer(tidyAnswer(typed));
}
