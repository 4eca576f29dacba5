import { expect, it } from "vitest";
import { normalizeLetters } from "./normalizeLetters";

it.each([
  ["⼦⻓", "子长"],
  ["ﬁnd the \uf002ow", "find the flow"],
  ["\uf0b7 Heat", "• Heat"],
  ["\uf061 \uf0a3 \uf070", "α ≤ π"],
  ["\uf8eb\uf8ec\uf8edx\uf8f6\uf8f7\uf8f8", "(x)"],
  ["Ελληνικά，Tiếng Việt", "Ελληνικά，Tiếng Việt"],
])("reads %j as %j", (printed, read) => {
  expect(normalizeLetters(printed)).toBe(read);
});
