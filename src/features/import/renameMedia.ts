import { fieldSeparator } from "../../core/db/AnkiNote";
import { numberedName } from "../../core/text/mediaNames";
import { soundName } from "../../core/text/soundName";

/**
 * Where a text can name a file: in a sound tag, in an attribute, in a stylesheet's or a script's quotes, or as the whole
 * of a field that its template puts into an attribute.
 */
const before = /(?:\b(?:src|href|poster|data)\s*=|[:(,[])\s*/.source;
const reference = new RegExp(
  [
    String.raw`\[sound:(${soundName})\]`,
    `${before}"([^"<>]*)"`,
    `${before}'([^'<>]*)'`,
    String.raw`\b(?:src|href|poster|data)\s*=\s*([^\s"'>]+)`,
    String.raw`\burl\(([^"')]*)\)`,
    `(?<=^|${fieldSeparator})([^<>"${fieldSeparator}]+)(?=${fieldSeparator}|$)`,
  ].join("|"),
  "gi",
);

const entities: Readonly<Record<string, string>> = {
  amp: "&",
  lt: "<",
  gt: ">",
  quot: '"',
  "#39": "'",
  nbsp: "\xa0",
};
export const unescapeHtml = (text: string) =>
  text.replace(/&(amp|lt|gt|quot|#39|nbsp);/g, (_entity, name: string) => entities[name]!);

export function decodePercent(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/**
 * Renames media in a text, all at once: a name that one file gives up may be the new name of another.
 *
 * @param numbers The number that each renamed file got, by its old name.
 */
export function renameMedia(text: string, numbers: ReadonlyMap<string, number>): string {
  if (numbers.size === 0) return text;
  return text.replace(reference, (whole, ...groups) => {
    const written = groups.slice(0, 6).find((group) => group !== undefined) as string;
    const plain = unescapeHtml(written);
    const number = [plain, decodePercent(plain)]
      .flatMap((name) => [name, name.normalize("NFC"), name.normalize("NFD")])
      .map((name) => numbers.get(name))
      .find((found) => found !== undefined);
    return number === undefined ? whole : whole.replace(written, () => numberedName(written, number));
  });
}
