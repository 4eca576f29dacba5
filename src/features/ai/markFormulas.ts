/**
 * Matches, in this order: code, formulas on lines of their own, other formulas, escaped characters, and single
 * dollar signs. Code and escaped characters stay as they are.
 */
const marks =
  /(`+)[^`][\s\S]*?\1|\\\[(?<block>[\s\S]+?)\\\]|^[ \t]*\$\$(?<line>[^\n$]+)\$\$[ \t]*$|\$\$[\s\S]*?\$\$|\\\((?<inline>.+?)\\\)|\$(?=\S)(?:\\.|[^$\\\n])*?(?<=\S)\$(?!\d)|\\.|\$/gm;

const isInTable = (text: string, at: number) =>
  /^[ \t]*\|/.test(text.slice(text.lastIndexOf("\n", at) + 1, at));

/**
 * Converts all formulas to dollar signs, the only notation that the Markdown parser knows. Escapes the dollar
 * signs of prices, because "$5 and $10" would become a formula, and the bar in "$P(A|B)$", which would end a
 * table cell.
 */
export function markFormulas(text: string): string {
  if (!/\$|\\[([]/.test(text)) return text;
  return text.replace(marks, (found, ...rest) => {
    const [at, , { block, line, inline }] = rest.slice(-3) as [number, string, Record<string, string>];
    const whole = block ?? line;
    if (whole !== undefined) return `$$\n${whole.trim()}\n$$`;
    const formula = inline === undefined ? found : `$${inline.trim()}$`;
    if (formula === "$") return "\\$";
    return formula.startsWith("$") && isInTable(text, at) ? formula.replace(/\\?\|/g, "\\vert ") : formula;
  });
}
