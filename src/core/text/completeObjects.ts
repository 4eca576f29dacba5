import { isJsonMap, type JsonMap } from "./JsonForm";

/**
 * The JSON objects in a text, as far as they are whole: models write remarks around them, and some texts break off. Of a
 * list that has no end, these are its finished items.
 */
export function completeObjects(text: string): JsonMap[] {
  const open: number[] = [];
  const found: { start: number; end: number }[] = [];
  let isQuoted = false;
  for (let at = 0; at < text.length; at += 1) {
    const sign = text[at];
    if (isQuoted && sign === "\\") at += 1;
    // Quotation marks outside of the objects belong to the remarks.
    else if (sign === '"' && open.length > 0) isQuoted = !isQuoted;
    else if (isQuoted) continue;
    else if (sign === "{") open.push(at);
    else if (sign === "}" && open.length > 0) {
      const start = open.pop()!;
      while (found.length > 0 && found.at(-1)!.start > start) found.pop();
      found.push({ start, end: at + 1 });
    }
  }
  return found.flatMap(({ start, end }) => {
    try {
      const value: unknown = JSON.parse(withWholeFormulas(text.slice(start, end)));
      return isJsonMap(value) ? [value] : [];
    } catch {
      // It only looked like one.
      return [];
    }
  });
}

/** What would be read as the end of a line, or the like, and a word. */
const commands =
  /^(?:n(?:abla|eq|otin)|t(?:imes|ext|heta|an|au|ilde|riangle|frac|o))(?![a-z])|^[bfr](?=[a-z])/;

/**
 * Writers of formulas forget that a backslash in JSON stands for two: `\frac` would lose its `\f`, and `\(` the whole
 * object.
 */
function withWholeFormulas(json: string): string {
  return json.replace(/\\([\s\S])/g, (pair, sign: string, at: number) => {
    const isEscape = /["\\/bfnrt]/.test(sign) || /^u[\da-f]{4}/i.test(json.slice(at + 1, at + 6));
    return isEscape && !commands.test(json.slice(at + 1, at + 12)) ? pair : `\\${pair}`;
  });
}
