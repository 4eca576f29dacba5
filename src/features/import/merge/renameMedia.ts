import { fieldSeparator } from "../../../core/db/AnkiNote";
import { decodePercent } from "../../../core/text/decodePercent";
import { numberedName } from "../../../core/text/mediaNames";
import { soundName } from "../../../core/text/soundName";

/** Matches the places where a text can refer to a file: sound tags, attributes, and strings in CSS and scripts. */
const before = /(?:\b(?:src|href|poster|data)\s*=|[:(,[])\s*/.source;
const reference = new RegExp(
  [
    String.raw`\[sound:(${soundName})\]`,
    `${before}"([^"<>]*)"`,
    `${before}'([^'<>]*)'`,
    String.raw`\b(?:src|href|poster|data)\s*=\s*([^\s"'>]+)`,
    String.raw`\burl\(([^"')]*)\)`,
  ].join("|"),
  "gi",
);

const entities: Readonly<Record<string, string>> = {
  amp: "&",
  lt: "<",
  gt: ">",
  quot: '"',
  apos: "'",
  nbsp: "\xa0",
  szlig: "ß",
  ndash: "–",
  mdash: "—",
  lsquo: "‘",
  rsquo: "’",
};
/** The combining accents of entities such as `&eacute;`. */
const accents: Readonly<Record<string, string>> = {
  grave: "\u0300",
  acute: "\u0301",
  circ: "\u0302",
  tilde: "\u0303",
  uml: "\u0308",
  ring: "\u030a",
  caron: "\u030c",
  cedil: "\u0327",
};

/** Decodes the HTML entities that file names may contain. A complete parser is too large for the worker. */
export const unescapeHtml = (text: string) =>
  text.replace(/&(?:#(\d{1,6})|#x([\da-f]{1,5})|([a-z]+));/gi, (entity, decimal, hex, name: string) => {
    if (!name) return String.fromCodePoint(decimal ? Number(decimal) : Number.parseInt(hex, 16));
    const accent = accents[name.slice(1)];
    return entities[name] ?? (accent ? (name[0] + accent).normalize() : entity);
  });

/**
 * Renames media in the texts of all fields. `numbers` has the number to add to each name. All names are replaced at
 * once, because the new name of one file may be the old name of another.
 */
export function renameMedia(text: string, numbers: ReadonlyMap<string, number>): string {
  if (numbers.size === 0) return text;
  const rename = (encodedName: string) => {
    const decodedName = unescapeHtml(encodedName);
    const number = [decodedName, decodePercent(decodedName)]
      .flatMap((name) => [name, name.normalize("NFC"), name.normalize("NFD")])
      .map((name) => numbers.get(name))
      .find((found) => found !== undefined);
    return number === undefined ? encodedName : numberedName(encodedName, number);
  };
  const renameReference = (whole: string, ...groups: (string | undefined)[]) => {
    const encodedName = groups.slice(0, 5).find((group) => group !== undefined)!;
    return whole.replace(encodedName, () => rename(encodedName));
  };
  return text
    .split(fieldSeparator)
    .map((field) => {
      // A field may be just a name, which a template uses in an attribute.
      const renamed = /[<>"]/.test(field) ? field : rename(field);
      return renamed === field ? field.replace(reference, renameReference) : renamed;
    })
    .join(fieldSeparator);
}
