import { expect, it } from "vitest";
import { readableFormula } from "./readableFormula";

it.each([
  ["\\frac{1}{2}mv^{2}", "1/2mv²"],
  ["\\alpha \\le \\sqrt{x+1}", "alpha ≤ √ x+1"],
  ["\\text{pH} = -\\log_{10}\\left[H^+\\right]", "pH = - log₁₀ [H^+ ]"],
])("converts %s to %s", (latex, words) => expect(readableFormula(latex)).toBe(words));
