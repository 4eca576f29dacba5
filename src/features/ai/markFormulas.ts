/** Code, and what already stands between dollars; then the other marks of formulas; then single dollars. */
const marks =
  /(`+)[^`][\s\S]*?\1|\$\$[\s\S]*?\$\$|\\\[([\s\S]+?)\\\]|\\\((.+?)\\\)|\$(?=\S)(?:\\.|[^$\\\n])*?(?<=\S)\$(?!\d)|\\.|\$/g;

/**
 * Models mark formulas in several ways, Markdown knows only that with dollars. And it takes "$5 and $10" for one, which is
 * money.
 */
export function markFormulas(text: string): string {
  if (!/\$|\\[([]/.test(text)) return text;
  return text.replace(marks, (found, _ticks, block?: string, inline?: string) => {
    if (block !== undefined) return `$$${block}$$`;
    if (inline !== undefined) return `$${inline.trim()}$`;
    return found === "$" ? "\\$" : found;
  });
}
