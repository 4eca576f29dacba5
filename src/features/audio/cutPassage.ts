import { languageOfText } from "../../core/text/languageOfText";
import type { SpokenText } from "../../platform/SystemVoice";

/** Firefox 115 has no `Segmenter`. There, punctuation ends a sentence, and a space ends a word. */
const segmentsOf = (granularity: "sentence" | "word", text: string) =>
  Intl.Segmenter
    ? Array.from(new Intl.Segmenter(undefined, { granularity }).segment(text), ({ segment }) => segment)
    : text.split(granularity === "sentence" ? /(?<=[.!?]\s|[。！？\n])/ : /(?<=\s)/);

/** The period after an option's letter ends no sentence: the voice would pause before the option. */
const sentencesOf = (text: string) =>
  segmentsOf("sentence", text)
    .join("\0")
    .replace(/(?<=^|[\s\0])([A-Z]\.\s+)\0/g, "\0$1")
    .split("\0");

/** Ways to split a long sentence. Each is for parts that are still too long after the one before. */
const splitters: readonly ((sentence: string) => string[])[] = [
  (text) => text.split(/(?<=[,;:]\s|[，；：、])/),
  (text) => segmentsOf("word", text),
  (text) => Array.from(text),
];

/**
 * Splits a text into pieces that are spoken one after the other: as many whole sentences as fit, in one
 * language. So a long text starts as quickly as a short one, and each piece gets a voice for its language.
 * Text that cannot be spoken is left out.
 */
export function cutPassage<Passage extends SpokenText>(passage: Passage, maxLength: number): Passage[] {
  const pieces: string[] = [];
  let language: string | undefined;
  for (const sentence of sentencesOf(passage.text)) {
    const sentenceLanguage = passage.lang ?? languageOfSentence(sentence);
    if (sentenceLanguage && language && sentenceLanguage !== language) pieces.push("");
    language = sentenceLanguage ?? language;
    for (const part of cutSentence(sentence, maxLength)) {
      const piece = pieces.at(-1);
      if (piece === undefined || piece.length + part.length > maxLength) pieces.push(part);
      else pieces[pieces.length - 1] = piece + part;
    }
  }
  return pieces
    .filter((text) => /[\p{L}\p{N}\p{Extended_Pictographic}]/u.test(text))
    .map((text) => ({ ...passage, text: text.replace(/\s+/g, " ").trim() }));
}

/** Whether it is an abbreviation, such as "B." or "adj.", which does not tell the language. */
const isAbbreviation = (sentence: string) => /^\p{L}{1,5}\.\s*$/u.test(sentence);

const languageOfSentence = (sentence: string) =>
  isAbbreviation(sentence) ? undefined : languageOfText(sentence);

function cutSentence(text: string, maxLength: number, [split, ...finer] = splitters): string[] {
  if (text.length <= maxLength || !split) return [text];
  return split(text).flatMap((part) => cutSentence(part, maxLength, finer));
}
