/** LaTeX commands with a symbol. Others are replaced by their names. */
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
  vert: "∣",
  mid: "∣",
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

const raised = "⁰¹²³⁴⁵⁶⁷⁸⁹";
const lowered = "₀₁₂₃₄₅₆₇₈₉";
const figures = (small: string) => (_: string, many: string, one: string) =>
  (many ?? one).replace(/\d/g, (digit) => small[Number(digit)]!);

/** Converts LaTeX to plain text, for lists and speech: "\frac{1}{2}" becomes 1/2, and "\alpha" alpha. */
export function readableFormula(latex: string): string {
  return latex
    .replace(/\^(?:\{(\d+)\}|(\d))/g, figures(raised))
    .replace(/_(?:\{(\d+)\}|(\d))/g, figures(lowered))
    .replace(/\\[dt]?frac\s*\{([^{}]*)\}\s*\{([^{}]*)\}/g, "$1/$2")
    .replace(/\\([a-z]+)/gi, (_, name: string) => ` ${signs[name] ?? name} `)
    .replace(/\\./g, " ")
    .replace(/[{}]/g, "")
    .replace(/\s+/g, " ")
    .replace(/ (?=[²³¹⁰-₉])/g, "")
    .trim();
}

/** Single dollars are missing, because they may be prices. */
const formula = /(?:\\[([]|\[(?:inline|latex|\$\$?)\])(.{1,999}?)(?:\\[)\]]|\[\/(?:inline|latex|\$\$?)\])/gis;

/** Converts the formulas in a text. */
export const withReadableFormulas = (text: string): string =>
  text.replace(formula, (_, latex: string) => readableFormula(latex));
