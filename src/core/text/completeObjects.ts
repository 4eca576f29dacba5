import { isJsonMap, type JsonMap } from "./JsonForm";

/**
 * The JSON objects in a text, as far as they are whole: models write remarks around them, and some texts break off. Of a
 * list that has no end, these are its finished items.
 */
export function completeObjects(text: string): JsonMap[] {
  const open: number[] = [];
  const found: { start: number; value: JsonMap }[] = [];
  let isQuoted = false;
  /** The text as it should have been written. */
  let json = "";
  for (let at = 0; at < text.length; at += 1) {
    const sign = text[at]!;
    if (isQuoted && sign === "\\") json += sign + (text[++at] ?? "");
    else if (sign === '"' && open.length > 0) {
      // Within a text, models write quotation marks without a backslash. JSON goes on only where one ends.
      const isMark = isQuoted && !endsText.test(text.slice(at + 1, at + 40));
      if (!isMark) isQuoted = !isQuoted;
      json += isMark ? '\\"' : sign;
    } else if (isQuoted) json += sign === "\n" ? "\\n" : sign;
    else {
      if (/[}\]]/.test(sign)) json = json.replace(/,\s*$/, "");
      if (sign === "{") open.push(json.length);
      json += sign;
      if (sign !== "}" || open.length === 0) continue;
      const start = open.pop()!;
      const value = readObject(json.slice(start));
      if (!value) continue;
      while (found.length > 0 && found.at(-1)!.start > start) found.pop();
      found.push({ start, value });
    }
  }
  return found.map(({ value }) => value);
}

const endsText = /^\s*(?:[:}\]]|,\s*["{[}\]\d]|$)/;

function readObject(json: string): JsonMap | undefined {
  try {
    const value: unknown = JSON.parse(withWholeFormulas(json));
    return isJsonMap(value) ? value : undefined;
  } catch {
    // It only looked like one.
    return undefined;
  }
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
