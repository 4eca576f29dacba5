/** A word, a Chinese character, or any other sign, with its place in the text. */
export interface WordToken {
  readonly start: number;
  readonly end: number;
  readonly text: string;
}

/** Cuts a text into pieces that can be picked with a finger. Line ends are none. */
export function splitTextTokens(text: string): WordToken[] {
  return Array.from(text.matchAll(/[a-zA-Z0-9]+|[\u4e00-\u9fa5]|./gu), ({ 0: word, index }) => ({
    start: index,
    end: index + word.length,
    text: word,
  }));
}

interface TextRange {
  readonly start: number;
  readonly end: number;
}

const endsLatin = /[a-zA-Z0-9]$/;
const beginsLatin = /^[a-zA-Z0-9]/;

/** The picked pieces of a text as a text: Latin words stay apart, lines stay lines, Chinese characters join. */
export function joinSelectedRanges(text: string, ranges: readonly TextRange[]): string {
  let joined = "";
  let previous: TextRange | undefined;
  for (const range of ranges) {
    const picked = text.slice(range.start, range.end);
    if (previous) {
      const gap = text.slice(previous.end, range.start);
      const isBetweenWords =
        endsLatin.test(text.slice(previous.start, previous.end)) && beginsLatin.test(picked);
      if (gap.includes("\n")) joined += "\n";
      else if (/[a-zA-Z0-9]/.test(gap) || isBetweenWords) joined += " ";
    }
    joined += picked.trim();
    previous = range;
  }
  return joined.trim();
}
