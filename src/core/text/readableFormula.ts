/** Commands that say more than their name. */
const signs: Readonly<Record<string, string>> = {
  times: "×",
  cdot: "·",
  div: "÷",
  pm: "±",
  le: "≤",
  leq: "≤",
  ge: "≥",
  geq: "≥",
  ne: "≠",
  neq: "≠",
  approx: "≈",
  to: "→",
  rightarrow: "→",
  infty: "∞",
  sum: "∑",
  int: "∫",
  sqrt: "√",
  left: "",
  right: "",
  displaystyle: "",
  text: "",
  mathrm: "",
  mathbf: "",
};

/** LaTeX in plain words, for lists and for ears: "\frac{1}{2}" is 1/2, and "\alpha" is alpha. */
export function readableFormula(latex: string): string {
  return latex
    .replace(/\\[dt]?frac\s*\{([^{}]*)\}\s*\{([^{}]*)\}/g, "$1/$2")
    .replace(/\\([a-z]+)/gi, (_, name: string) => ` ${signs[name] ?? name} `)
    .replace(/\\./g, " ")
    .replace(/[{}]/g, "")
    .replace(/\s+/g, " ")
    .trim();
}
