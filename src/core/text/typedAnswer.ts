import { acceptedAnswers } from "./acceptedAnswers";
import { decodeEntities, replaceTags } from "./html";
import { withReadableFormulas } from "./readableFormula";
import { removeSoundTags } from "./removeSoundTags";

/** The text that a learner has to type: the visible text of a field, in one line. */
export function expectedAnswerText(fieldHtml: string): string {
  const text = removeSoundTags(fieldHtml)
    .replace(/(?:\r?\n|<br\s*\/?>|<\/?div[^<>]*>)+/gi, " ")
    // Otherwise, 10<sup>3</sup> would become 103.
    .replace(/<sup\b[^<>]*>(?=[-+\u2212]?\d)/gi, "^");
  return tidyAnswer(decodeEntities(replaceTags(text, "")));
}

/** Normalizes formulas, accents and spaces, which keyboards and editors encode in different ways. */
export function tidyAnswer(text: string): string {
  return withReadableFormulas(text)
    .normalize("NFC")
    .replace(/\u00a0/g, " ")
    .trim();
}

/** Letters of languages with spaces between words. */
const letter = String.raw`[^\P{L}\u0e00-\u0e7f\u2e80-\uffef]`;

/** Replacements for differences that do not matter. Their order does: some leave spaces for those below. */
const replacements: readonly (readonly [RegExp, string])[] = [
  // Keyboards lack the quotation marks and dashes of books, and Chinese ones have signs of their own.
  [/[‘’ʻʼ′]/g, "'"],
  [/[“”]/g, '"'],
  [/[\u2010-\u2015\u2212]+/g, "-"],
  [/[。｡]/g, "."],
  [/[、\u060c]/g, ","],
  // The Arabic question mark.
  [/\u061f/g, "?"],
  [/×/g, "x"],
  // Unicode's normalization turns "½" into "1⁄2", with a special fraction slash.
  [/\u2044/g, "/"],
  [/[《》¿¡\p{Cf}]/gu, ""],
  [/(?<=[\p{L})])\^(?=\d)/gu, ""],
  [/(?<=\d)[, ](?=\d{3}(?!\d))/g, ""],
  [/,/g, " "],
  [/\s+/g, " "],
  // Spaces only matter between two words or two numbers: "5 km" equals "5km", but "1 1/2" is not "11/2".
  [new RegExp(String.raw`(?<=${letter}) (?!${letter})|(?<=\d) (?!\d)|(?<!${letter}|\d) `, "gu"), ""],
  // Punctuation at the end of a sentence, but not in "n!".
  [/(?<=[\p{L}.]\p{L}|[\u2e80-\uffef])[.!?]+$|(?<=\d)\.$/u, ""],
  [/^"(.+)"$/, "$1"],
];

/** Normalizes an answer, so that texts which read the same are equal: "paris" is right for "Paris". */
export function foldAnswer(text: string): string {
  // Most answers are plain words, which need no replacements.
  if (/^[a-z]+(?: [a-z]+)*$/i.test(text)) return text.toLowerCase();
  const plain = text
    // Normalization would turn "´" into a space with an accent, 10³ into 103, and 1½ into 11/2.
    .replace(/´/g, "'")
    .replace(/(?<=\d)(?=[¼-¾⅐-⅞])/g, " ")
    .replace(/(?<=\d)(?=[¹²³⁰⁴-⁹⁺⁻])/g, "^")
    .normalize("NFKC")
    .toLowerCase();
  return replacements.reduce((folded, [sign, usual]) => folded.replace(sign, usual), plain);
}

/**
 * Whether a typed answer is right. `undefined` if only the learner can tell: "huge" may be right for "big;
 * huge", "cafe" for "café", and "1949" for "1949年". The same is true if the field has no text.
 */
export function isTypedAnswerRight({
  expectedHtml,
  typed,
}: {
  expectedHtml: string;
  typed: string;
}): boolean | undefined {
  const expected = expectedAnswerText(expectedHtml);
  const answer = tidyAnswer(typed);
  if (!answer) return false;
  // With `false`, the card would come again and again until it gets an answer.
  if (!expected) return undefined;
  if (foldAnswer(expected) === foldAnswer(answer)) return true;
  // There are many ways to type a formula, such as "sqrt(2)".
  if (withReadableFormulas(expectedHtml) !== expectedHtml) return undefined;
  return mayMean(answer, expected) || mayMean(expected, answer) ? undefined : false;
}

function mayMean(one: string, other: string): boolean {
  // The text in brackets may be optional, part of the word, or a repetition: "colo(u)r", "猫（ねこ）".
  const senses = [other, other.replace(/[()（）]/g, ""), other.replace(/[()（）]/g, ";"), withoutSigns(other)]
    .flatMap(acceptedAnswers)
    .map(foldAnswer);
  const isSense = (text: string) => {
    const folded = foldAnswer(text);
    return senses.some((sense) => isSpelling(folded, sense));
  };
  const [, ...parts] = acceptedAnswers(one);
  return (
    isSense(one) ||
    (parts.length > 1 && parts.every(isSense)) ||
    isNumberOf(foldAnswer(one), foldAnswer(other))
  );
}

/** Removes dots and hyphens from words: "Dr Smith", "USA", "sous titres". */
const withoutSigns = (text: string) =>
  text.replace(/(?<=\p{L})\./gu, "").replace(/(?<=\p{L})[-\u2010\u2011](?=\p{L})/gu, " ");

/** Unicode does not split these into a letter and an accent, as it does with "é". */
const typedAs: Record<string, string> = { œ: "oe", æ: "ae", ß: "ss", ø: "o", ł: "l", đ: "d" };
/** Accents, the vowel signs of Hebrew and Arabic, and the Arabic hamza, which many people do not type. */
const marks = /[\u0300-\u036f\u0591-\u05c7\u064b-\u0655]/g;

/**
 * Whether two answers differ only in accents or spaces: "cafe" and "café", "nihao" and "nǐ hǎo". Not every
 * keyboard has accents, and pinyin is written with or without spaces.
 */
function isSpelling(one: string, other: string): boolean {
  const decomposed = other.replace(/[œæßøłđ]/g, (letter) => typedAs[letter]!).normalize("NFD");
  // "ü" may be typed as "ue", and in pinyin as "v".
  const spellings = [
    decomposed,
    decomposed.replace(/(?<=[aou])\u0308/g, "e"),
    decomposed.replace(/u\u0308/g, "v"),
  ].map((text) => text.replace(marks, "").normalize("NFC"));
  if (spellings[0] === other) return one === other;
  const joined = (text: string) => text.replaceAll(" ", "");
  return [other, ...spellings].some((text) => joined(text) === joined(one));
}

/** Whether an answer is the number in another: "1949" for "1949年", "1949-10-01" for "1949年10月1日". */
function isNumberOf(one: string, other: string): boolean {
  const numbersIn = (text: string) =>
    text
      .replace(/(?<![\d.])0+(?=\d)/g, "")
      .match(/(?<![\p{L}\d])-?\d+|\d+/gu)
      ?.join(" ");
  const isPlain = /^[-\d.:/ ]+$/.test(one) && /^[-\p{L}\p{Sc}\d.:/ %°~=+]+$/u.test(other);
  return isPlain && /\d/.test(one) && numbersIn(one) === numbersIn(other);
}
