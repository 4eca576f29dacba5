import { isJsonMap, type JsonMap } from "./JsonCodec";

/**
 * Extracts the complete JSON objects from a model's text. Models add remarks, and some texts are cut off. If
 * a list is damaged or cut off, its complete items are returned.
 */
export const extractJsonObjects = (text: string): JsonMap[] => parseObjects(repairJson(text));

/** Levels that are searched in damaged JSON: the list, its cards, their fields. Each parses the text again. */
const maxLevel = 3;

/** Parses the outermost objects. Replaces an invalid one by the valid objects inside it. */
function parseObjects(json: string, level = 1): JsonMap[] {
  return outermostObjects(json).flatMap((object) => {
    const value = parseObject(object);
    if (value) return [value];
    return level < maxLevel ? parseObjects(object.slice(1, -1), level + 1) : [];
  });
}

function parseObject(json: string): JsonMap | undefined {
  try {
    const value: unknown = JSON.parse(json);
    return isJsonMap(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Returns the complete objects that are not inside another complete one. */
function outermostObjects(json: string): string[] {
  const openBraces: number[] = [];
  const objects: { start: number; end: number }[] = [];
  for (const { 0: token, index } of json.matchAll(/"(?:[^"\\]|\\.)*"|[{}]/g)) {
    if (token === "{") openBraces.push(index);
    const start = token === "}" ? openBraces.pop() : undefined;
    if (start === undefined) continue;
    while (objects.length > 0 && objects.at(-1)!.start > start) objects.pop();
    objects.push({ start, end: index + 1 });
  }
  return objects.map(({ start, end }) => json.slice(start, end));
}

const plainSigns: Readonly<Record<string, string>> = { "，": ",", "：": ":" };
const endOfList = /\s*[}\]]/y;

/**
 * Repairs the objects in a model's text, and omits what is around them. Models forget to escape quotation
 * marks, line breaks and formulas, forget commas or add one at the end, and use Chinese punctuation.
 */
function repairJson(text: string): string {
  let json = "";
  let depth = 0;
  let previousSign = "";
  for (let at = 0; at < text.length; at += 1) {
    const sign = plainSigns[text[at]!] ?? text[at]!;
    if (sign === "{") depth += 1;
    if (depth === 0) continue;
    if (sign === '"' || sign === "“") {
      const end = endOfString(text, at, previousSign === ":");
      const isCommaMissing = previousSign === '"';
      json += `${isCommaMissing ? "," : ""}"${escapeString(text.slice(at + 1, end))}"`;
      previousSign = '"';
      at = end;
      continue;
    }
    const isExtraComma = sign === "," && matchesAt(endOfList, text, at + 1);
    if (!isExtraComma) json += sign;
    if (sign === "}") depth -= 1;
    if (sign.trim()) previousSign = sign;
  }
  return json;
}

/** What can follow the value of a field: the end of its object, or the next field. */
const afterValue = /\s*(?:[,，]\s*)?(?:\}|["“][^"“”]*["”]\s*[:：])/y;
/** What can follow a name or an item of a list. */
const afterNameOrItem = /\s*(?:[:：\]]|[,，]\s*["“{[\]\d])/y;

/** Finds the quotation mark that ends a string. Others are part of it, because models forget to escape them. */
function endOfString(text: string, start: number, isValue: boolean): number {
  const quotes = text[start] === "“" ? '"”' : '"';
  const next = isValue ? afterValue : afterNameOrItem;
  for (let at = start + 1; at < text.length; at += 1) {
    if (text[at] === "\\" && /["\\]/.test(text[at + 1] ?? "")) at += 1;
    else if (quotes.includes(text[at]!) && matchesAt(next, text, at + 1)) return at;
  }
  return text.length;
}

function matchesAt(pattern: RegExp, text: string, at: number): boolean {
  pattern.lastIndex = at;
  return pattern.test(text);
}

/** LaTeX commands that start like a JSON escape, such as `\times` and `\frac`. */
const latexCommand =
  /(?:n(?:abla|eg|eq|otin|u)|t(?:imes|ext|heta|an|au|ilde|riangle|frac|o))(?![a-z])|[bfr](?=[a-z])/;
const escapeOrSign = new RegExp(
  String.raw`(\\(?:["\\/]|u[\dA-Fa-f]{4}|(?!${latexCommand.source})[bfnrt]))|["\\\p{Cc}]`,
  "gu",
);

/**
 * Escapes the content of a string, except for what is escaped already. Models forget to double the backslash
 * in formulas: `\frac` would lose its `\f`, and `\(` would make the whole object invalid.
 */
const escapeString = (content: string): string =>
  content.replace(
    escapeOrSign,
    (sign, jsonEscape?: string) => jsonEscape ?? JSON.stringify(sign).slice(1, -1),
  );
