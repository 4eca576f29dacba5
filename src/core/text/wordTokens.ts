/** A word, a Chinese character, or any other sign, with its place in the text. */
export interface WordToken {
  readonly start: number;
  readonly end: number;
  readonly text: string;
}

/** Letters that are written together as words, with their accents, and digits. */
const letter = String.raw`[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{M}\p{Nd}]`;
/** With what belongs to it: the vowel of a Thai letter, the colour of a hand. A flag is written with two signs. */
const sign = String.raw`\p{Regional_Indicator}{2}|.(?:\p{M}|\p{Emoji_Modifier}|\u200d.)*`;
const token = new RegExp(`${letter}+|${sign}`, "gu");

/** Cuts a text into pieces that can be picked with a finger. Line ends are none. */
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

/** The picked pieces of a text as a text: words stay apart, lines stay lines, Chinese characters join. */
export function joinSelectedRanges(text: string, ranges: readonly TextRange[]): string {
  let joined = "";
  let previous: TextRange | undefined;
  for (const range of ranges) {
    const picked = text.slice(range.start, range.end);
    if (previous) {
      const gap = text.slice(previous.end, range.start);
      const isBetweenWords =
        endsWithWord.test(text.slice(previous.start, previous.end)) && beginsWithWord.test(picked);
      if (gap.includes("\n")) joined += "\n";
      else if (hasWord.test(gap) || isBetweenWords) joined += " ";
    }
    joined += picked.trim();
    previous = range;
  }
  return joined.trim();
}
