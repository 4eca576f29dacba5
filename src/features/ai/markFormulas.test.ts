import { expect, it } from "vitest";
import { markFormulas } from "./markFormulas";

it.each([
  ["\\(a_1\\) is\n\\[ \\frac{a}{b} \\]", "$a_1$ is\n$$\n\\frac{a}{b}\n$$"],
  ["so\n$$R = e$$\nthen", "so\n$$\nR = e\n$$\nthen"],
  ["It costs $5, or $10 for two", "It costs \\$5, or \\$10 for two"],
  ["$x$ and `$PATH` and $$y$$", "$x$ and `$PATH` and $$y$$"],
  ["an unfinished $x +", "an unfinished \\$x +"],
  ["|a|b|\n|-|-|\n| $|x|$ | \\(P(A\\|B)\\) |", "|a|b|\n|-|-|\n| $\\vert x\\vert $ | $P(A\\vert B)$ |"],
  ["| a $5 | b $10 |", "| a \\$5 | b \\$10 |"],
  ["$|x|$ is a distance", "$|x|$ is a distance"],
])("converts %s", (written, marked) => {
  expect(markFormulas(written)).toBe(marked);
});
