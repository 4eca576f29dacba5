import { escapeHtml } from "../../core/text/html";
import { plainLines } from "./plainLines";

const wholeFormula = /^(?:\$\$[^$]+\$\$|\$[^$]+\$)$/;
/** No pattern searches past the next opening delimiter, or many unclosed ones would take quadratic time. */
const formulas = new RegExp(
  [
    String.raw`\$\$([^$]+)\$\$`,
    String.raw`(?<!\\)\$((?:[^$\\]|\\.)+)\$`,
    String.raw`\\\[((?:[^\\]|\\(?![[\]]))+)\\\]`,
    String.raw`\\\(((?:[^\\]|\\(?![()]))+)\\\)`,
    String.raw`(\\begin\{((?:align|gather|equation|multline|displaymath|eqnarray)\*?)\}(?:[^\\]|\\(?!(?:begin|end)\{\6\}))+\\end\{\6\})`,
  ].join("|"),
  "g",
);

const lists: Record<string, string> = { itemize: "ul", enumerate: "ol", center: "div" };
const marks: Record<string, string> = { textbf: "b", textit: "i", emph: "i", underline: "u", texttt: "code" };

/**
 * Converts a [latex] block to HTML. Such a block is a LaTeX document, in which only some passages are
 * formulas. Returns `undefined` if the whole block is a formula.
 */
export function latexText(block: string): string | undefined {
  const latex = plainLines(block).trim();
  if (wholeFormula.test(latex)) return undefined;
  const formulaTexts: string[] = [];
  const text = latex
    .replace(/(?<!\\)%.*/g, "")
    .replace(formulas, (_, display, inline, bracketed, round, environment) => {
      const source = escapeHtml(display ?? inline ?? bracketed ?? round ?? environment);
      formulaTexts.push(inline || round ? `\\(${source}\\)` : `\\[${source}\\]`);
      return `\uE000${formulaTexts.length - 1}\uE001`;
    });
  const html = escapeHtml(text)
    .replace(/\\(begin|end)\{(itemize|enumerate|center)\}/g, (_, edge, name) =>
      edge === "begin" ? `<${lists[name]}>` : `</${lists[name]}>`,
    )
    .replace(/\\item\b\s*/g, "<li>")
    .replace(/\\(textbf|textit|emph|underline|texttt)\{([^{}]*)\}/g, (_, name, inside) => {
      return `<${marks[name]}>${inside}</${marks[name]}>`;
    })
    .replace(/\\\\|\n\s*\n/g, "<br>")
    .replace(/\\([$%#_{}]|&amp;)/g, "$1")
    .replaceAll("~", "\u00a0");
  // Some formulas are written without dollars.
  if (formulaTexts.length === 0 && (/[\\^_=]/.test(html) || !/\p{L}{2}/u.test(html))) return undefined;
  return html.replace(/\uE000(\d+)\uE001/g, (_, index) => formulaTexts[Number(index)] ?? "");
}
