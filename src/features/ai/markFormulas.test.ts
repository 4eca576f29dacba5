import { expect, it } from "vitest";
import { markFormulas } from "./markFormulas";

it.each([
  ["\\(a_1\\) is\n\\[ \\frac{a}{b} \\]", "$a_1$ is\n$$\n\\frac{a}{b}\n$$"],
  ["so\n$$R = e$$\nthen", "so\n$$\nR = e\n$$\nthen"],
  ["It costs $5, or $10 for two", "It costs \\$5, or \\$10 for two"],
  ["$x$ and `$PATH` and $$y$$", "$x$ and `$PATH` and $$y$$"],
  ["an unfinished $x +", "an unfinished \\$x +"],
])("reads %s", (written, marked) => {
  expect(markFormulas(written)).toBe(marked);
});
