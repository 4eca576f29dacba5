/** Code stays as it is. Then formulas in brackets, those that have a line of their own, the others, and single dollars. */
const marks =
  /(`+)[^`][\s\S]*?\1|\\\[(?<block>[\s\S]+?)\\\]|^[ \t]*\$\$(?<line>[^\n$]+)\$\$[ \t]*$|\$\$[\s\S]*?\$\$|\\\((?<inline>.+?)\\\)|\$(?=\S)(?:\\.|[^$\\\n])*?(?<=\S)\$(?!\d)|\\.|\$/gm;

const isInTable = (text: string, at: number) =>
  /^[ \t]*\|/.test(text.slice(text.lastIndexOf("\n", at) + 1, at));

/**
 * Models mark formulas in several ways, Markdown knows only that with dollars. It takes "$5 and $10" for one, which is money,
 * and the bar of "$P(A|B)$" for the end of a table's cell.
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
