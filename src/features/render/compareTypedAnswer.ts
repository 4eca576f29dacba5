import { escapeHtml } from "../../core/text/html";
import { expectedAnswerText, foldAnswer, tidyAnswer } from "../../core/text/typedAnswer";

const classNames = { good: "typeGood", bad: "typeBad", missed: "typeMissed" };

interface Segment {
  readonly kind: keyof typeof classNames;
  readonly text: string;
}

/** Returns HTML that compares the typed answer with the field's text. */
export function compareTypedAnswer(expectedHtml: string, typed: string): string {
  const expected = expectedAnswerText(expectedHtml);
  return `<code id=typeans>${compareTexts(expected, tidyAnswer(typed))}</code>`;
}

function compareTexts(expected: string, typed: string): string {
  if (!typed) return escapeHtml(expected);
  if (foldAnswer(typed) === foldAnswer(expected)) return renderSegments([{ kind: "good", text: expected }]);
  const sides = diffTypedAnswer(expected, typed);
  const arrow = "<br><span id=typearrow>&darr;</span><br>";
  return renderSegments(sides.typed) + arrow + renderSegments(sides.expected);
}

function renderSegments(segments: readonly Segment[]): string {
  return segments
    .map(({ kind, text }) => `<span class="${classNames[kind]}">${escapeHtml(text)}</span>`)
    .join("");
}

interface TypeDiff {
  typed: Segment[];
  expected: Segment[];
}

/** Enough for answers of 2,000 characters. Longer ones are not compared character by character. */
const maxTableSize = 4_000_000;

/** Compares character by character, along the longest common subsequence. */
function diffTypedAnswer(expected: string, typed: string): TypeDiff {
  const typedCharacters = [...typed];
  const expectedCharacters = [...expected];
  const common =
    typedCharacters.length * expectedCharacters.length > maxTableSize
      ? []
      : commonPositions(typedCharacters.map(foldAnswer), expectedCharacters.map(foldAnswer));
  const diff: TypeDiff = { typed: [], expected: [] };
  let typedEnd = 0;
  let expectedEnd = 0;
  const addGap = (typedStart: number, expectedStart: number) => {
    const extra = typedCharacters.slice(typedEnd, typedStart);
    const missing = expectedCharacters.slice(expectedEnd, expectedStart);
    addSegment(diff.typed, "bad", extra.join(""));
    // Dashes stand for missing characters, unless wrong ones were typed in their place.
    if (extra.length === 0) addSegment(diff.typed, "missed", "-".repeat(missing.length));
    addSegment(diff.expected, "missed", missing.join(""));
  };
  for (const [typedIndex, expectedIndex] of common) {
    addGap(typedIndex, expectedIndex);
    addSegment(diff.typed, "good", typedCharacters[typedIndex]!);
    addSegment(diff.expected, "good", expectedCharacters[expectedIndex]!);
    typedEnd = typedIndex + 1;
    expectedEnd = expectedIndex + 1;
  }
  addGap(typedCharacters.length, expectedCharacters.length);
  return diff;
}

function addSegment(segments: Segment[], kind: Segment["kind"], text: string) {
  const last = segments.at(-1);
  if (!text) return;
  if (last?.kind === kind) segments[segments.length - 1] = { kind, text: last.text + text };
  else segments.push({ kind, text });
}

/** The index pairs of the longest common subsequence, in order. */
function commonPositions(typed: readonly string[], expected: readonly string[]): [number, number][] {
  const width = expected.length + 1;
  const lengths = new Uint32Array((typed.length + 1) * width);
  for (let row = 1; row <= typed.length; row++) {
    for (let column = 1; column < width; column++) {
      const cell = row * width + column;
      lengths[cell] =
        typed[row - 1] === expected[column - 1]
          ? lengths[cell - width - 1]! + 1
          : Math.max(lengths[cell - width]!, lengths[cell - 1]!);
    }
  }
  const positions: [number, number][] = [];
  let row = typed.length;
  let column = expected.length;
  while (row > 0 && column > 0) {
    const cell = row * width + column;
    if (typed[row - 1] === expected[column - 1]) positions.unshift([--row, --column]);
    else if (lengths[cell - width]! < lengths[cell - 1]!) column -= 1;
    else row -= 1;
  }
  return positions;
}
