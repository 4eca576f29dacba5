import {
  type AnkiNotetype,
  type AnkiTemplate,
  ankiNotetypeJson,
  StockKind,
} from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { type Cleaners, cleanJson, integerOr } from "../../../core/text/cleanJson";
import { isJsonMap, type JsonMap } from "../../../core/text/JsonCodec";
import { truncateText } from "../../../core/text/truncateText";
import { BuiltinTemplates } from "../../notetypes/BuiltinTemplates";
import { detectStockKindFromFields } from "../../notetypes/detectStockKindFromFields";

const asText = (value: unknown) => (value === null || value === undefined ? value : String(value));

const fieldCleaners: Cleaners = {
  ord: integerOr(0),
  id: integerOr(null),
  tag: integerOr(null),
  size: integerOr(20),
};
const templateCleaners: Cleaners = {
  ord: integerOr(0),
  did: integerOr(null),
  id: integerOr(null),
  bsize: integerOr(0),
  originalStockKind: integerOr(0),
};
const notetypeCleaners: Cleaners = {
  ...Object.fromEntries(["name", "css", "latexPre", "latexPost"].map((key) => [key, asText])),
  ...Object.fromEntries(
    ["id", "type", "mod", "mtimeSecs", "sortf", "originalStockKind"].map((key) => [key, integerOr(0)]),
  ),
  usn: integerOr(-1),
  did: integerOr(null),
  originalId: integerOr(null),
  flds: eachWith(fieldCleaners),
  tmpls: eachWith(templateCleaners),
};

function eachWith(cleaners: Cleaners) {
  return (list: unknown) =>
    Array.isArray(list) ? list.map((item) => (isJsonMap(item) ? cleanJson(item, cleaners) : item)) : list;
}

/** Cleans the JSON of a package's note type, so that `ankiNotetypeJson` can read it. */
export function normalizePackageNotetypeMap(json: JsonMap): JsonMap {
  const cleaned = cleanJson(json, notetypeCleaners);
  return { ...cleaned, mtimeSecs: cleaned.mtimeSecs ?? cleaned.mod };
}

/** Packages use other numbers for built-in note types than this app. */
const ownKinds: Readonly<Record<number, number>> = {
  1: StockKind.basic,
  2: StockKind.reversed,
  3: StockKind.optionalReversed,
  4: StockKind.typeAnswer,
  5: StockKind.cloze,
  6: StockKind.imageOcclusion,
};

const clozeKinds: readonly number[] = [StockKind.cloze, StockKind.imageOcclusion, StockKind.typeToCompare];

/** Returns the first kind that agrees with the note type on whether it is a cloze type. */
function firstFitting({ type }: AnkiNotetype, kinds: readonly number[]): number {
  return kinds.find((kind) => kind > 0 && clozeKinds.includes(kind) === (type === 1)) ?? StockKind.none;
}

function kindFromTemplates({ tmpls }: AnkiNotetype): number {
  const [first, second] = tmpls;
  if (!first) return StockKind.none;
  const has = (text: string | undefined, mark: string) => !!text?.toLowerCase().includes(mark);
  const isReversed =
    has(first.qfmt, "{{front}}") &&
    has(first.afmt, "{{back}}") &&
    has(second?.qfmt, "{{back}}") &&
    has(second?.afmt, "{{front}}");
  if (!isReversed) return BuiltinTemplates.detectKind(first);
  return /\{\{[#^]/.test(second!.qfmt) ? StockKind.optionalReversed : StockKind.reversed;
}

export interface PackageOrigin {
  /** The name of the package's top deck, which becomes part of the note type's name. */
  readonly rootDeck: string;
  /** Whether this app has made the package, which then has the app's own numbers for built-in kinds. */
  readonly isOwn: boolean;
}

/** Converts a package's note type: determines its kind, and names it after its deck. */
export function readPackageNotetype(json: JsonMap, { rootDeck, isOwn }: PackageOrigin): AnkiNotetype {
  const notetype = ankiNotetypeJson.read(normalizePackageNotetypeMap(json));
  const packageKind = notetype.originalStockKind;
  const kind =
    isOwn && packageKind > 0
      ? packageKind
      : firstFitting(notetype, [
          ownKinds[packageKind] ?? StockKind.none,
          detectStockKindFromFields(notetype),
        ]);
  const originalStockKind = kind || firstFitting(notetype, [kindFromTemplates(notetype)]);
  // Cards refer to their template by its number, so the numbers must be unique.
  const isNumbered = new Set(notetype.tmpls.map(({ ord }) => ord)).size === notetype.tmpls.length;
  return {
    ...notetype,
    imported: undefined,
    name: importedNotetypeName(rootDeck, notetype.name.trim(), kind),
    originalStockKind,
    // Some programs give all fields the same number, or count from one.
    flds: notetype.flds
      .toSorted((one, other) => one.ord - other.ord)
      .map((field, ord) => ({ ...field, ord })),
    tmpls: notetype.tmpls.map((template, index) => {
      const templateKind =
        (isOwn && template.originalStockKind) ||
        firstFitting(notetype, [
          BuiltinTemplates.detectKind({ ...template, notetypeKind: kind || undefined }),
          originalStockKind,
        ]);
      return {
        ...template,
        ord: isNumbered ? template.ord : index,
        originalStockKind: templateKind,
        name: templateName(template, { kind: templateKind, index, isOnly: notetype.tmpls.length === 1 }),
      };
    }),
  };
}

/** Longer names would slow down lists. */
const maxNameLength = 200;

function importedNotetypeName(prefix: string, name: string, kind: number): string {
  const title = kind === StockKind.none ? name : stockNotetypeForKind(kind).name;
  if (title.startsWith(prefix)) return truncateText(title, maxNameLength);
  // Chinese needs no space between words.
  const isChinese = /[\u2e80-\uffef]$/.test(prefix) || /^[\u2e80-\uffef]/.test(title);
  return truncateText(`${prefix}${isChinese ? "" : " "}${title}`, maxNameLength);
}

function templateName(
  { name, ord }: AnkiTemplate,
  { kind, index, isOnly }: { kind: number; index: number; isOnly: boolean },
): string {
  const number = (ord < 0 ? index : ord) + 1;
  if (kind === StockKind.none) return truncateText(name, maxNameLength) || `Card ${number}`;
  const title = stockNotetypeForKind(kind).name;
  return isOnly ? title : `${title} (卡片 ${number})`;
}
