/** A word, a Chinese character or another sign, with its position in the text. */
export interface WordToken {
  readonly start: number;
  readonly end: number;
  readonly text: string;
}

/** Letters, accents and digits, which form words. */
const letter = String.raw`[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{M}\p{Nd}]`;
/** A character with what belongs to it: a Thai vowel, the skin colour of a hand. Flags are two characters. */
const sign = String.raw`\p{Regional_Indicator}{2}|.(?:\p{M}|\p{Emoji_Modifier}|\u200d.)*`;
const token = new RegExp(`${letter}+|${sign}`, "gu");

/** Splits a text into parts that can be selected with a finger. Line breaks are left out. */
export function splitTextTokens(text: string): WordToken[] {
  return Array.from(text.matchAll(token), ({ 0: word, index }) => ({
    start: index,
    end: index + word.length,
    text: word,
  }));
}

interface TextRange {
  readonly start: number;
  readonly end: number;
}

const hasWord = new RegExp(letter, "u");
const endsWithWord = new RegExp(`${letter}$`, "u");
const beginsWithWord = new RegExp(`^${letter}`, "u");

/**
 * Joins the selected parts of a text. Spaces separate words, but not Chinese characters. Line breaks stay.
 */
export function joinSelectedRanges(text: string, ranges: readonly TextRange[]): string {
  let joined = "";
  let previous: TextRange | undefined;
  for (const range of ranges) {
    const selectedText = text.slice(range.start, range.end);
    if (previous) {
      const gap = text.slice(previous.end, range.start);
      const isBetweenWords =
        endsWithWord.test(text.slice(previous.start, previous.end)) && beginsWithWord.test(selectedText);
      if (gap.includes("\n")) joined += "\n";
      else if (hasWord.test(gap) || isBetweenWords) joined += " ";
    }
    joined += selectedText.trim();
    previous = range;
  }
  return joined.trim();
}
