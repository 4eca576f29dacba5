import { isJsonMap, type JsonMap } from "./JsonForm";

/** An object in a text, with those inside of it. */
interface Found {
  readonly start: number;
  readonly end?: number;
  readonly inner: readonly Found[];
}

/** Of a damaged list of cards, these are the list, its cards and their fields. Each level reads the text once more. */
const levels = 3;

/**
 * The JSON objects in a text, as far as they are whole: models write remarks around them, and some texts break off. Of a
 * list that is damaged or has no end, these are its finished items.
 */
export function completeObjects(text: string): JsonMap[] {
  const { json, objects } = mendJson(text);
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
    // It only looked like one.
    return undefined;
  }
}

/** What follows the text of a field: the end of its object, or the next field. */
const endsValue = /\s*(?:[,，]\s*)?(?:\}|["“][^"“”]*["”]\s*[:：])/y;
/** What follows a name, or an item of a list. */
const endsOther = /\s*(?:[:：\]]|[,，]\s*["“{[\]\d])/y;
const endsList = /\s*[}\]]/y;
const plainSigns: Readonly<Record<string, string>> = { "，": ",", "：": ":" };

/**
 * The text with its JSON as it should have been written, and where the outermost objects are. Models forget backslashes
 * before quotation marks, line breaks and formulas, leave a comma at the end, and take the signs of Chinese.
 */
function mendJson(text: string): { json: string; objects: readonly Found[] } {
  const goesOnWith = (pattern: RegExp, at: number) => {
    pattern.lastIndex = at;
    return pattern.test(text);
  };
  const outermost: Found[] = [];
  const open: { start: number; inner: Found[] }[] = [];
  let json = "";
  /** With what the text began in which we are. */
  let quote = "";
  /** The last sign between texts. */
  let before = "";
  for (let at = 0; at < text.length; at += 1) {
    const sign = text[at]!;
    if (quote) {
      const isQuote = sign === '"' || (quote === "“" && sign === "”");
      if (isQuote && goesOnWith(before === ":" ? endsValue : endsOther, at + 1)) {
        quote = "";
        before = sign;
        json += '"';
      } else if (sign === "\\") {
        const isEscape = isEscapeAt(text, at + 1);
        json += isEscape ? sign + text[at + 1] : "\\\\";
        if (isEscape) at += 1;
      } else json += sign === '"' || sign < " " ? JSON.stringify(sign).slice(1, -1) : sign;
    } else if (open.length > 0 && /["“]/.test(sign)) {
      // Two texts side by side lack the comma between them.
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
      if (plain !== "," || !goesOnWith(endsList, at + 1)) json += plain;
      const object = sign === "}" && open.pop();
      if (object) (open.at(-1)?.inner ?? outermost).push({ ...object, end: json.length });
    }
  }
  return { json, objects: [...outermost, ...open.flatMap(({ inner }) => inner)] };
}

/** What would be read as the end of a line, or the like, and a word. */
const commands =
  /^(?:n(?:abla|eg|eq|otin|u)|t(?:imes|ext|heta|an|au|ilde|riangle|frac|o))(?![a-z])|^[bfr](?=[a-z])/;

/** Writers of formulas forget that a backslash stands for two: `\frac` would lose its `\f`, and `\(` the whole object. */
function isEscapeAt(text: string, at: number): boolean {
  const rest = text.slice(at, at + 12);
  return /^(?:["\\/bfnrt]|u[\dA-Fa-f]{4})/.test(rest) && !commands.test(rest);
}
