import { isJsonMap, type JsonMap } from "./JsonCodec";

/** An object in a text, with the nested ones. */
interface Found {
  readonly start: number;
  readonly end?: number;
  readonly inner: readonly Found[];
}

/**
 * Levels that are searched in damaged JSON: the list, its cards, their fields. Each parses the text again.
 */
const levels = 3;

/**
 * Extracts the complete JSON objects from a model's text. Models add remarks, and some texts are cut off. If
 * a list is damaged or cut off, its complete items are returned.
 */
export function extractJsonObjects(text: string): JsonMap[] {
  const { json, objects } = repairJson(text);
  const read = ({ start, end, inner }: Found, level: number): JsonMap[] => {
    const value = end === undefined ? undefined : readObject(json.slice(start, end));
    if (value) return [value];
    return level < levels ? inner.flatMap((object) => read(object, level + 1)) : [];
  };
  return objects.flatMap((object) => read(object, 1));
}

function readObject(json: string): JsonMap | undefined {
  try {
    const value: unknown = JSON.parse(json);
    return isJsonMap(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** What can follow the text of a field: the end of its object, or the next field. */
const endsValue = /\s*(?:[,，]\s*)?(?:\}|["“][^"“”]*["”]\s*[:：])/y;
/** What can follow a name or an item of a list. */
const endsOther = /\s*(?:[:：\]]|[,，]\s*["“{[\]\d])/y;
const endsList = /\s*[}\]]/y;
const plainSigns: Readonly<Record<string, string>> = { "，": ",", "：": ":" };

/**
 * Repairs the JSON in a model's text, and finds the outermost objects. Models forget to escape quotation
 * marks, line breaks and formulas, forget commas or add one at the end, and use Chinese punctuation.
 */
function repairJson(text: string): { json: string; objects: readonly Found[] } {
  const matchesAt = (pattern: RegExp, at: number) => {
    pattern.lastIndex = at;
    return pattern.test(text);
  };
  const outermost: Found[] = [];
  const open: { start: number; inner: Found[] }[] = [];
  let json = "";
  /** The quotation mark that started the current text. Empty outside of texts. */
  let quote = "";
  /** The last character outside of texts. */
  let before = "";
  for (let at = 0; at < text.length; at += 1) {
    const sign = text[at]!;
    if (quote) {
      const isQuote = sign === '"' || (quote === "“" && sign === "”");
      if (isQuote && matchesAt(before === ":" ? endsValue : endsOther, at + 1)) {
        quote = "";
        before = sign;
        json += '"';
      } else if (sign === "\\") {
        const isEscape = isEscapeAt(text, at + 1);
        json += isEscape ? sign + text[at + 1] : "\\\\";
        if (isEscape) at += 1;
      } else json += sign === '"' || sign < " " ? JSON.stringify(sign).slice(1, -1) : sign;
    } else if (open.length > 0 && /["“]/.test(sign)) {
      // The comma between two texts is missing.
      if (/["”]/.test(before)) {
        json += ",";
        before = ",";
      }
      quote = sign;
      json += '"';
    } else {
      const plain = plainSigns[sign] ?? sign;
      if (plain.trim()) before = plain;
      if (sign === "{") open.push({ start: json.length, inner: [] });
      if (plain !== "," || !matchesAt(endsList, at + 1)) json += plain;
      const object = sign === "}" && open.pop();
      if (object) (open.at(-1)?.inner ?? outermost).push({ ...object, end: json.length });
    }
  }
  return { json, objects: [...outermost, ...open.flatMap(({ inner }) => inner)] };
}

/** LaTeX commands that start like a JSON escape, such as `\times` and `\frac`. */
const commands =
  /^(?:n(?:abla|eg|eq|otin|u)|t(?:imes|ext|heta|an|au|ilde|riangle|frac|o))(?![a-z])|^[bfr](?=[a-z])/;

/**
 * Whether a backslash starts a JSON escape. Models forget to double it in formulas: `\frac` would lose its
 * `\f`, and `\(` would make the whole object invalid.
 */
function isEscapeAt(text: string, at: number): boolean {
  const rest = text.slice(at, at + 12);
  return /^(?:["\\/bfnrt]|u[\dA-Fa-f]{4})/.test(rest) && !commands.test(rest);
}
