import { type AnkiDeck, ankiDeckJson } from "../../../core/db/AnkiDeck";
import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import { defaultDeckId } from "../../../core/db/ids";
import { normalizeDeckJson } from "../../../core/db/normalizeDeckJson";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { splitTags } from "../../../core/db/tags";
import {
  cleanDeckName,
  deckAndAbove,
  deckSeparator,
  fullestDeck,
  isInDeckSubtree,
} from "../../../core/text/deckNames";
import { isJsonMap, type JsonMap, jsonMap } from "../../../core/text/JsonCodec";
import { ProtobufMessage } from "./ProtobufMessage";
import { readPackageNotetype } from "./packageNotetype";
import { type SourceId, safeId } from "./safeId";

/** The content of a package, except for its notes and cards, which are read row by row during the merge. */
export interface SourceCollection {
  /** When the collection was created, in epoch seconds. Due days are counted from here. */
  readonly created: number;
  readonly decks: readonly AnkiDeck[];
  /** The number of cards in each deck, without its subdecks. */
  readonly cardCounts: ReadonlyMap<number, number>;
  /** Decks that are in no other one and have cards, the largest first. Usually, there is one. */
  readonly topDecks: readonly AnkiDeck[];
  readonly notetypes: readonly AnkiNotetype[];
  readonly noteCount: number;
  readonly cardCount: number;
  readonly tagCount: number;
}

interface Reading {
  /** Whether this app has made the package. */
  readonly isOwn: boolean;
  /** The name that the market or the container gives to the deck. */
  readonly deckName?: string;
}

export function readSourceCollection(
  source: SqliteConnection,
  { isOwn, deckName }: Reading,
): SourceCollection {
  const tables = findRealTables(source);
  if (!["col", "notes", "cards"].every((name) => tables.has(name)))
    throw new Error("The package lacks a table");
  const [col] = source.rows<{ crt: number; models: string; decks: string }>(
    "SELECT crt, models, decks FROM col LIMIT 1",
  );
  if (!col) throw new Error("The package's col table is empty");
  const hasTables = ["notetypes", "decks", "fields", "templates"].every((name) => tables.has(name));
  const { decks, notetypes } = hasTables ? readTables(source) : readJson(col);
  // Reads the rows, because `count(*)` may never end in a damaged file, and could not be interrupted.
  const cards = countCards(source);
  const ownDecks = decks.map((json) => {
    const deck = ankiDeckJson.read(normalizeDeckJson(json));
    return { ...deck, name: cleanDeckName(deck.name) || "Default" };
  });
  const packageDecks = deckName ? gatherDecks(ownDecks, cards, deckName) : ownDecks;
  const [notes] = source.rows<{ count: number }>("SELECT count(id) AS count FROM notes");
  const topDecks = findTopDecks(packageDecks, cards);
  const rootDeck = topDecks.find(({ id }) => id !== defaultDeckId) ?? topDecks[0];
  const prefix = rootDeck?.name.split(deckSeparator)[0] ?? "";
  return {
    created: col.crt,
    decks: packageDecks,
    cardCounts: cards,
    topDecks,
    notetypes: notetypes.map((notetype) => readPackageNotetype(notetype, { rootDeck: prefix, isOwn })),
    noteCount: notes!.count,
    cardCount: [...cards.values()].reduce((sum, count) => sum + count, 0),
    tagCount: countTags(source),
  };
}

/** Puts all decks into one with this name. If one deck already contains all others, it is renamed instead. */
function gatherDecks(
  decks: readonly AnkiDeck[],
  cards: ReadonlyMap<number, number>,
  deckName: string,
): readonly AnkiDeck[] {
  const name = cleanDeckName(deckName);
  const main = fullestDeck(decks, cards);
  if (!main || !name) return decks;
  if (decks.some((deck) => cards.get(deck.id) && !isInDeckSubtree(deck, main)))
    return decks.map((deck) => ({ ...deck, name: name + deckSeparator + deck.name }));
  return decks.map((deck) =>
    isInDeckSubtree(deck, main) ? { ...deck, name: name + deck.name.slice(main.name.length) } : deck,
  );
}

/**
 * Returns the names of all tables, but no views, virtual tables and tables with generated columns. These
 * could run for ever or fill the memory.
 */
function findRealTables(source: SqliteConnection): ReadonlySet<string> {
  const rows = source.rows<{ name: string }>(
    `SELECT lower(name) AS name FROM sqlite_schema AS tables
     WHERE type = 'table' AND sql NOT LIKE 'CREATE VIRTUAL%'
       AND NOT EXISTS (SELECT 1 FROM pragma_table_xinfo(tables.name) WHERE hidden > 1)`,
  );
  return new Set(rows.map(({ name }) => name));
}

/** Returns the number of cards by deck. Cards in a filtered deck count for their own deck. */
function countCards(source: SqliteConnection): ReadonlyMap<number, number> {
  const rows = source.rows<{ did: SourceId; count: number }>(
    "SELECT CASE WHEN odid THEN odid ELSE did END AS did, count(id) AS count FROM cards GROUP BY 1",
  );
  return new Map(rows.map(({ did, count }) => [safeId(did), count]));
}

/** Skips empty decks: every package has a default deck, and some have all other decks of their author. */
function findTopDecks(decks: readonly AnkiDeck[], cards: ReadonlyMap<number, number>): AnkiDeck[] {
  const byName = new Map(decks.map((deck) => [deck.name, deck]));
  const sizes = new Map<AnkiDeck, number>();
  for (const { id, name } of decks) {
    const above = deckAndAbove(name).flatMap((each) => byName.get(each) ?? []);
    sizes.set(above.at(-1)!, (sizes.get(above.at(-1)!) ?? 0) + (cards.get(id) ?? 0));
  }
  const top = [...sizes.keys()].sort((one, other) => sizes.get(other)! - sizes.get(one)!);
  const filled = top.filter((deck) => sizes.get(deck)! > 0);
  const own = top.filter(({ id }) => id !== defaultDeckId);
  return [filled, own, top].find(({ length }) => length > 0) ?? [];
}

function countTags(source: SqliteConnection): number {
  const texts = source.rows<{ tags: string }>("SELECT DISTINCT tags FROM notes");
  return new Set(texts.flatMap(({ tags }) => splitTags(String(tags)))).size;
}

interface PackageRecords {
  readonly decks: readonly JsonMap[];
  readonly notetypes: readonly JsonMap[];
}

/** The older layout stores decks and note types as JSON in one row. */
function readJson({ models, decks }: { models: string; decks: string }): PackageRecords {
  // The key is the id as text. Long ids would lose their last digits as a number.
  const objectsOf = (text: string) =>
    Object.entries(jsonMap.read(JSON.parse(text || "{}"))).flatMap(([key, value]) => {
      if (!isJsonMap(value)) return [];
      return Number.isSafeInteger(Number(value.id)) ? [value] : [{ ...value, id: safeId(BigInt(key)) }];
    });
  return { decks: objectsOf(decks), notetypes: objectsOf(models) };
}

interface SettingsRow {
  ntid: SourceId;
  ord: number;
  name: string;
  config: Uint8Array;
}

interface NotetypeRow {
  id: SourceId;
  name: string;
  mtimeSecs: number;
  config: Uint8Array;
}

/** The newer layout has tables for them, with their settings as protobuf messages. */
function readTables(source: SqliteConnection): PackageRecords {
  // The indexes of these tables need a collation that only the other program has.
  const decks = source.rows<{ id: SourceId; name: string; mod: number }>(
    "SELECT id, name, mtime_secs AS mod FROM decks NOT INDEXED",
  );
  const notetypes = source.rows<NotetypeRow>(
    "SELECT id, name, mtime_secs AS mtimeSecs, config FROM notetypes NOT INDEXED",
  );
  const [fields, templates] = ["fields", "templates"].map((table) =>
    source
      .rows<SettingsRow>(`SELECT ntid, ord, name, config FROM ${table} NOT INDEXED`)
      .sort((a, b) => a.ord - b.ord),
  ) as [SettingsRow[], SettingsRow[]];
  return {
    decks: decks.map(({ id, name, mod }) => ({
      id: safeId(id),
      name: name.replaceAll("\x1f", deckSeparator),
      mod,
    })),
    notetypes: notetypes.map((notetype) => {
      const isOfThis = ({ ntid }: SettingsRow) => ntid === notetype.id;
      return {
        ...readNotetypeSettings(notetype),
        flds: fields.filter(isOfThis).map(readFieldSettings),
        tmpls: templates.filter(isOfThis).map(readTemplateSettings),
      };
    }),
  };
}

function readNotetypeSettings({ id, name, mtimeSecs, config }: NotetypeRow): JsonMap {
  const settings = new ProtobufMessage(config);
  return {
    id: safeId(id),
    name,
    mtimeSecs,
    type: settings.number(1),
    sortf: settings.number(2),
    css: settings.text(3),
    latexPre: settings.text(5),
    latexPost: settings.text(6),
    originalStockKind: settings.number(9),
  };
}

function readTemplateSettings({ ord, name, config }: SettingsRow): JsonMap {
  const settings = new ProtobufMessage(config);
  return {
    ord,
    name,
    qfmt: settings.text(1),
    afmt: settings.text(2),
    bqfmt: settings.text(3),
    bafmt: settings.text(4),
    did: settings.number(5) || null,
    id: settings.id(8),
  };
}

function readFieldSettings({ ord, name, config }: SettingsRow): JsonMap {
  const settings = new ProtobufMessage(config);
  const isSet = (field: number) => settings.number(field) === 1;
  return {
    ord,
    name,
    sticky: isSet(1),
    rtl: isSet(2),
    font: settings.text(3) || undefined,
    size: settings.number(4),
    description: settings.text(5),
    plainText: isSet(6),
    collapsed: isSet(7),
    excludeFromSearch: isSet(8),
    id: settings.id(9),
    tag: settings.number(10),
    preventDeletion: isSet(11),
  };
}
