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

/** Whether an answer counts as known: letter case and blanks around it do not matter. */
export function isTypedAnswerRight({
  expectedHtml,
  typed,
}: {
  expectedHtml: string;
  typed: string;
}): boolean {
  const expected = expectedAnswerText(expectedHtml);
  return expected !== "" && expected.toLowerCase() === tidyAnswer(typed).toLowerCase();
}
