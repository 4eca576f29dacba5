import { decodeEntities, replaceTags } from "./html";
import { removeSoundTags } from "./removeSoundTags";
import { sensesOf } from "./sensesOf";

/** What a learner can be asked to type: the text of a field as it is read, on one line. */
export function expectedAnswerText(fieldHtml: string): string {
  const text = removeSoundTags(fieldHtml)
    .replace(/(?:\r?\n|<br\s*\/?>|<\/?div[^<>]*>)+/gi, " ")
    // Without its tag, 10³ would read 103.
    .replace(/<sup\b[^<>]*>(?=[-+\u2212]?\d)/gi, "^");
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
  [/×/g, "x"],
  // "½" has a stroke of its own.
  [/\u2044/g, "/"],
  [/[《》¿¡\p{Cf}]/gu, ""],
  [/(?<=[\p{L})])\^(?=\d)/gu, ""],
  [/(?<=\d)[, ](?=\d{3}(?!\d))/g, ""],
  [/,/g, " "],
  [/\s+/g, " "],
  // Blanks count between two words and between two numbers only: "5 km" is "5km", but "1 1/2" is not "11/2".
  [new RegExp(String.raw`(?<=${letter}) (?!${letter})|(?<=\d) (?!\d)|(?<!${letter}|\d) `, "gu"), ""],
  // The end of a sentence, but not "n!".
  [/(?<=[\p{L}.]\p{L}|[\u2e80-\uffef])[.!?]+$|(?<=\d)\.$/u, ""],
  [/^"(.+)"$/, "$1"],
];

/** "paris" is right for "Paris", so it must not look wrong: texts that are read the same become the same. */
export function foldAnswer(text: string): string {
  // Most answers are plain words, with nothing to exchange.
  if (/^[a-z]+(?: [a-z]+)*$/i.test(text)) return text.toLowerCase();
  const plain = text
    // An accent that stands alone would become a blank with an accent, 10³ would become 103, and 1½ 11/2.
    .replace(/´/g, "'")
    .replace(/(?<=\d)(?=[¼-¾⅐-⅞])/g, " ")
    .replace(/(?<=\d)(?=[¹²³⁰⁴-⁹⁺⁻])/g, "^")
    .normalize("NFKC")
    .toLowerCase();
  return sameToReaders.reduce((folded, [sign, usual]) => folded.replace(sign, usual), plain);
}

/**
 * Whether a typed answer is right. Nothing where only the learner can tell: "huge" may do for "big; huge", "cafe" for
 * "café" and "1949" for "1949年".
 */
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
  return mayDoFor(given, expected) || mayDoFor(expected, given) ? undefined : false;
}

function mayDoFor(one: string, other: string): boolean {
  // What stands in brackets may be left out, belong to the word or say it once more: "colo(u)r", "猫（ねこ）".
  const senses = [other, other.replace(/[()（）]/g, ""), other.replace(/[()（）]/g, ";"), withoutSigns(other)]
    .flatMap(sensesOf)
    .map(foldAnswer);
  const isSense = (text: string) => {
    const folded = foldAnswer(text);
    return senses.some((sense) => isSpelling(folded, sense));
  };
  const [, ...parts] = sensesOf(one);
  return (
    isSense(one) ||
    (parts.length > 1 && parts.every(isSense)) ||
    isNumberOf(foldAnswer(one), foldAnswer(other))
  );
}

/** "Dr Smith", "USA" and "sous titres" of "Dr. Smith", "U.S.A." and "sous-titres". */
const withoutSigns = (text: string) =>
  text.replace(/(?<=\p{L})\./gu, "").replace(/(?<=\p{L})[-\u2010\u2011](?=\p{L})/gu, " ");

/** Unlike "é", these do not come apart into a letter and its accent. */
const typedAs: Record<string, string> = { œ: "oe", æ: "ae", ß: "ss", ø: "o", ł: "l", đ: "d" };
/** Accents, and the vowels of Hebrew and Arabic. */
const marks = /[\u0300-\u036f\u0591-\u05c7\u064b-\u0652]/g;

/** "cafe" of "café", "nihao" of "nǐ hǎo": not every keyboard has accents, and pinyin is written together and apart. */
function isSpelling(one: string, other: string): boolean {
  const apart = other.replace(/[œæßøłđ]/g, (letter) => typedAs[letter]!).normalize("NFD");
  // "ü" is also typed as "ue", and in pinyin as "v".
  const typed = [apart, apart.replace(/(?<=[aou])\u0308/g, "e"), apart.replace(/u\u0308/g, "v")].map((text) =>
    text.replace(marks, "").normalize("NFC"),
  );
  if (typed[0] === other) return one === other;
  const joined = (text: string) => text.replaceAll(" ", "");
  return [other, ...typed].some((text) => joined(text) === joined(one));
}

/** "1949" of "1949年", "3,5" of "3.5", "1949-10-01" of "1949年10月1日". */
function isNumberOf(one: string, other: string): boolean {
  const numbersIn = (text: string) =>
    text
      .replace(/(?<![\d.])0+(?=\d)/g, "")
      .match(/(?<![\p{L}\d])-?\d+|\d+/gu)
      ?.join(" ");
  const isPlain = /^[-\d.:/ ]+$/.test(one) && /^[-\p{L}\p{Sc}\d.:/ %°~=+]+$/u.test(other);
  return isPlain && /\d/.test(one) && numbersIn(one) === numbersIn(other);
}
