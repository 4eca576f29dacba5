import { languageOfText } from "../../core/text/languageOfText";
import type { SpokenText } from "../../platform/SystemVoice";

const sentences = new Intl.Segmenter(undefined, { granularity: "sentence" });
const words = new Intl.Segmenter(undefined, { granularity: "word" });
const segmentsOf = (segmenter: Intl.Segmenter, text: string) =>
  Array.from(segmenter.segment(text), ({ segment }) => segment);

/** The dot behind an option's letter ends no sentence: the voice would pause before the option. */
const sentencesOf = (text: string) =>
  segmentsOf(sentences, text)
    .join("\0")
    .replace(/(?<=^|[\s\0])([A-Z]\.\s+)\0/g, "\0$1")
    .split("\0");

/** Where a sentence is cut that is too long whole; each is for what is still too long after the one before. */
const cuts: readonly ((sentence: string) => string[])[] = [
  (text) => text.split(/(?<=[,;:]\s|[，；：、])/),
  (text) => segmentsOf(words, text),
  (text) => Array.from(text),
];

/**
 * Cuts a text into what is said at once: as many whole sentences and lines as fit, all in one language. So a long text
 * begins to sound as soon as a short one, and no voice reads what it cannot. What nobody can say is left out.
 */
export function cutPassage<Passage extends SpokenText>(passage: Passage, longest: number): Passage[] {
  const pieces: string[] = [];
  let language: string | undefined;
  for (const sentence of sentencesOf(passage.text)) {
    const own = passage.lang ?? languageOfSentence(sentence);
    if (own && language && own !== language) pieces.push("");
    language = own ?? language;
    for (const part of cutSentence(sentence, longest)) {
      const piece = pieces.at(-1);
      if (piece === undefined || piece.length + part.length > longest) pieces.push(part);
      else pieces[pieces.length - 1] = piece + part;
    }
  }
  return pieces
    .filter((text) => /[\p{L}\p{N}\p{Extended_Pictographic}]/u.test(text))
    .map((text) => ({ ...passage, text: text.replace(/\s+/g, " ").trim() }));
}

/** Such as "B." or "adj.": what follows tells the language. */
const isAbbreviation = (sentence: string) => /^\p{L}{1,5}\.\s*$/u.test(sentence);

const languageOfSentence = (sentence: string) =>
  isAbbreviation(sentence) ? undefined : languageOfText(sentence);

function cutSentence(text: string, longest: number, [cut, ...finer] = cuts): string[] {
  if (text.length <= longest || !cut) return [text];
  return cut(text).flatMap((part) => cutSentence(part, longest, finer));
}
