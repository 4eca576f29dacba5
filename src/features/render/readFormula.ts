import type { MathContentToken } from "./contentTokens";
import { plainLines } from "./plainLines";

const notations = [
  { open: "\\(", close: /\\\)/g, isInline: true },
  { open: "\\[", close: /\\\]/g, isInline: false },
  { open: "$$", close: /\$\$/g, isInline: false },
  { open: "[$]", close: /\[\/\$\]/g, isInline: true },
  { open: "[$$]", close: /\[\/\$\$\]/g, isInline: false },
  { open: "[latex]", close: /\[\/latex\]/gi, isInline: true },
  { open: "[inline]", close: /\[\/inline\]/gi, isInline: true },
];

/** A pattern for where a formula may start. Needs the flag `i`. */
export const formulaStart = String.raw`\[(?:latex|inline|\$\$?)\]|\$|\\[([]`;

/**
 * Between single dollars, a formula has no space at either end, and no digit or word after it. So "a pen
 * costs $5 and a book costs $10" and "$HOME/$USER" contain none, but "the $n$th" does.
 */
const singleDollars = /\$(?![\s$])([^$<]*[^$<\s])\$(?!\d)(?:(?![a-z_])|(?=(?:st|nd|rd|th|s)\b))/iy;

/** Parses the formula that starts at this position, in any notation that cards use. */
export function readFormula(html: string, start: number): MathContentToken | undefined {
  for (const { open, close, isInline } of notations) {
    if (html.slice(start, start + open.length).toLowerCase() !== open) continue;
    close.lastIndex = start + open.length;
    const end = close.exec(html);
    if (!end) return undefined;
    const formula = html.slice(start + open.length, end.index);
    const source = html.slice(start, end.index + end[0].length);
    return { kind: "math", source, ...readLatex(formula, isInline) };
  }
  singleDollars.lastIndex = start;
  const match = singleDollars.exec(html);
  return match ? { kind: "math", source: match[0], ...readLatex(match[1]!, true) } : undefined;
}

/** Environments that are always set as separate blocks. */
const displayBlock = /^\\begin\{(?:align|gather|equation|multline|displaymath|eqnarray)/;

function readLatex(html: string, isInline: boolean): { latex: string; isInline: boolean } {
  const latex = plainLines(html).trim();
  if (displayBlock.test(latex)) {
    return { latex: latex.replace(/\\(?:begin|end)\{displaymath\}/g, "").trim(), isInline: false };
  }
  const [, display, inline] = /^(?:\$\$([^$]+)\$\$|\$([^$]+)\$)$/.exec(latex) ?? [];
  if (display || inline) return { latex: (display ?? inline)!.trim(), isInline: !display };
  // A [latex] block may be a sentence with formulas in it.
  return { latex: /(?<!\\)\$/.test(latex) ? `\\text{${latex}}` : latex, isInline };
}
