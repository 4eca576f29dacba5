import { expect, it } from "vitest";
import { compareTypedAnswer } from "../../compareTypedAnswer";
import { splitComparison } from "./splitComparison";

const read = (expected: string, typed: string) => {
  const inside = compareTypedAnswer(expected, typed).replace(/^<code[^>]*>|<\/code>$/g, "");
  const { typed: typedSegments, correct } = splitComparison(inside);
  const text = (segments: typeof typedSegments) =>
    segments.map(({ kind, text }) => `${kind} ${text}`).join(", ");
  return [text(typedSegments), text(correct)];
};

it.each([
  ["library", "libary", "good lib, missed -, good ary", "good lib, missed r, good ary"],
  ["abd", "abc", "good ab, bad c", "good ab, missed d"],
  ["same", "same", "good same", ""],
  ["Paris", " paris", "good Paris", ""],
  ["Paris", "pariz", "good pari, bad z", "good Pari, missed s"],
  ["a".repeat(200_000), "b".repeat(200), `bad ${"b".repeat(200)}`, `missed ${"a".repeat(200_000)}`],
  ["a < b", "", "", "plain a < b"],
])("parses the comparison of %s with %s", (expected, typed, own, correct) => {
  expect(read(expected, typed)).toEqual([own, correct]);
});
