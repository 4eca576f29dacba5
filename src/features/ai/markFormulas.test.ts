import { expect, it } from "vitest";
import { markFormulas } from "./markFormulas";

it.each([
  ["\\(a_1\\) and \\[\\frac{a}{b}\\]", "$a_1$ and $$\\frac{a}{b}$$"],
  ["It costs $5, or $10 for two", "It costs \\$5, or \\$10 for two"],
  ["$x$ and `$PATH` and $$y$$", "$x$ and `$PATH` and $$y$$"],
  ["an unfinished $x +", "an unfinished \\$x +"],
])("reads %s", (written, marked) => {
  expect(markFormulas(written)).toBe(marked);
});
