/** Code stays as it is. Then formulas in brackets, those that have a line of their own, the others, and single dollars. */
const marks =
  /(`+)[^`][\s\S]*?\1|\\\[(?<block>[\s\S]+?)\\\]|^[ \t]*\$\$(?<line>[^\n$]+)\$\$[ \t]*$|\$\$[\s\S]*?\$\$|\\\((?<inline>.+?)\\\)|\$(?=\S)(?:\\.|[^$\\\n])*?(?<=\S)\$(?!\d)|\\.|\$/gm;

/**
 * Models mark formulas in several ways, Markdown knows only that with dollars. And it takes "$5 and $10" for one, which is
 * money.
 */
export function markFormulas(text: string): string {
  if (!/\$|\\[([]/.test(text)) return text;
  return text.replace(marks, (found, ...rest) => {
    const { block, line, inline } = rest.at(-1) as Record<string, string | undefined>;
    const whole = block ?? line;
    if (whole !== undefined) return `$$\n${whole.trim()}\n$$`;
    if (inline !== undefined) return `$${inline.trim()}$`;
    return found === "$" ? "\\$" : found;
  });
}
