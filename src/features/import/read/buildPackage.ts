import { BlobWriter, Uint8ArrayReader, ZipWriter } from "@zip.js/zip.js";
import type { AnkiCard } from "../../../core/db/AnkiCard";
import { fieldSeparator } from "../../../core/db/AnkiNote";
import type { SqliteConnection, SqlValue } from "../../../core/db/engine/SqliteConnection";
import { openInMemory } from "../../../core/db/setup/openTestCollection";
import { joinBytes } from "../../../core/text/joinBytes";
import type { SourceId } from "./safeId";

/** Builds deck packages from a few rows, in both existing layouts. Used by the market and by tests. */

export interface PartsNotetype {
  id: SourceId;
  name: string;
  /** 1 for cloze note types. */
  type?: number;
  mod?: number;
  css?: string;
  originalStockKind?: number;
  fields: readonly string[];
  /** Question and answer of each card. */
  templates: readonly (readonly [question: string, answer: string])[];
}

export interface PartsNote {
  id: SourceId;
  guid: string;
  fields: readonly string[];
  mid?: SourceId;
  mod?: number;
  tags?: string;
  /** Defaults to one new card. */
  cards?: readonly (Partial<Omit<AnkiCard, "id" | "did" | "odid">> & {
    id?: SourceId;
    did?: SourceId;
    odid?: SourceId;
  })[];
}

export interface PackageParts {
  layout?: "older" | "newer";
  /** When the collection was created, in epoch seconds. */
  created?: number;
  /** Full names by id. */
  decks?: Readonly<Record<string, string>>;
  notetypes?: readonly PartsNotetype[];
  notes?: Iterable<PartsNote>;
  /** SQL that runs on the finished database. */
  sql?: string;
  /** File contents by name. */
  media?: Readonly<Record<string, string | Uint8Array>>;
  /** Replaces or adds members of the archive. `undefined` removes one. */
  members?: Readonly<Record<string, string | Uint8Array | undefined>>;
}

export const testDeckId = 1_500_000_000_001;
export const testNotetypeId = 1_500_000_000_000;

export const wordNotetype: PartsNotetype = {
  id: testNotetypeId,
  name: "Words",
  mod: 100,
  css: ".card { color: teal }",
  fields: ["Word", "Meaning"],
  templates: [["{{Word}}", "{{FrontSide}}<hr>{{Meaning}}"]],
};

export async function buildPackage(parts: PackageParts = {}): Promise<File> {
  const media = Object.entries(parts.media ?? {});
  const isNewer = parts.layout === "newer";
  const database = await buildDatabase({
    decks: { [testDeckId]: "Spanish" },
    notetypes: [wordNotetype],
    ...parts,
  });
  const pack = isNewer ? zstdFrame : (bytes: Uint8Array) => bytes;
  const mediaList = isNewer
    ? zstdFrame(
        protobuf(
          media.map(([name, content]) => [
            1,
            protobuf([
              [1, name],
              [2, asBytes(content).length],
            ]),
          ]),
        ),
      )
    : JSON.stringify(Object.fromEntries(media.map(([name], index) => [index, name])));
  const members: Record<string, string | Uint8Array | undefined> = {
    ...(isNewer
      ? {
          meta: protobuf([[1, 3]]),
          "collection.anki21b": zstdFrame(database),
          "collection.anki2": await buildDatabase({
            notes: [{ id: 1, guid: "stub", fields: ["Please update"] }],
          }),
        }
      : { "collection.anki2": database }),
    media: mediaList,
    ...Object.fromEntries(media.map(([, content], index) => [index, pack(asBytes(content))])),
    ...parts.members,
  };
  const writer = new ZipWriter(new BlobWriter(), { useWebWorkers: false, keepOrder: true });
  for (const [name, content] of Object.entries(members)) {
    if (content === undefined) continue;
    // Media files are already compressed.
    const level = /^\d+$/.test(name) ? 0 : 6;
    await writer.add(name, new Uint8ArrayReader(asBytes(content)), { level });
  }
  return new File([await writer.close()], "test.apkg");
}

const asBytes = (content: string | Uint8Array) =>
  typeof content === "string" ? new TextEncoder().encode(content) : content;

const sharedTables = `
  CREATE TABLE notes (
    id integer PRIMARY KEY, guid text NOT NULL, mid integer NOT NULL, mod integer NOT NULL, usn integer NOT NULL,
    tags text NOT NULL, flds text NOT NULL, sfld integer NOT NULL, csum integer NOT NULL, flags integer NOT NULL,
    data text NOT NULL
  );
  CREATE TABLE cards (
    id integer PRIMARY KEY, nid integer NOT NULL, did integer NOT NULL, ord integer NOT NULL, mod integer NOT NULL,
    usn integer NOT NULL, type integer NOT NULL, queue integer NOT NULL, due integer NOT NULL, ivl integer NOT NULL,
    factor integer NOT NULL, reps integer NOT NULL, lapses integer NOT NULL, left integer NOT NULL,
    odue integer NOT NULL, odid integer NOT NULL, flags integer NOT NULL, data text NOT NULL
  );
  CREATE INDEX ix_cards_nid ON cards (nid);
  CREATE TABLE col (id integer PRIMARY KEY, crt integer NOT NULL, models text NOT NULL, decks text NOT NULL);`;

const newerTables = `
  CREATE TABLE decks (
    id integer PRIMARY KEY NOT NULL, name text NOT NULL COLLATE unicase, mtime_secs integer NOT NULL,
    common blob NOT NULL
  );
  CREATE UNIQUE INDEX idx_decks_name ON decks (name);
  CREATE TABLE notetypes (
    id integer NOT NULL PRIMARY KEY, name text NOT NULL COLLATE unicase, mtime_secs integer NOT NULL,
    config blob NOT NULL
  );
  CREATE UNIQUE INDEX idx_notetypes_name ON notetypes (name);
  CREATE TABLE fields (
    ntid integer NOT NULL, ord integer NOT NULL, name text NOT NULL COLLATE unicase, config blob NOT NULL,
    PRIMARY KEY (ntid, ord)
  ) WITHOUT ROWID;
  CREATE UNIQUE INDEX idx_fields_name_ntid ON fields (name, ntid);
  CREATE TABLE templates (
    ntid integer NOT NULL, ord integer NOT NULL, name text NOT NULL COLLATE unicase, config blob NOT NULL,
    PRIMARY KEY (ntid, ord)
  ) WITHOUT ROWID;
  CREATE UNIQUE INDEX idx_templates_name_ntid ON templates (name, ntid);`;

async function buildDatabase({
  layout,
  created = 1_600_000_000,
  decks = {},
  notetypes = [],
  notes = [],
  sql = "SELECT 1",
}: PackageParts): Promise<Uint8Array> {
  const connection = await openInMemory();
  const { capi, wasm } = connection.sqlite;
  connection.raw.exec(sharedTables);
  connection.run("BEGIN");
  if (layout === "newer") {
    const read = (length: number, start: number) =>
      new TextDecoder().decode(wasm.heap8u().slice(start, start + length)).toLowerCase();
    const ignoringCase = (_context: number, ...[length, start, otherLength, otherStart]: number[]) =>
      read(length!, start!).localeCompare(read(otherLength!, otherStart!));
    capi.sqlite3_create_collation_v2(connection.raw, "unicase", capi.SQLITE_UTF8, 0, ignoringCase, 0);
    connection.raw.exec(newerTables);
    writeTables(connection, { decks, notetypes });
    connection.run("INSERT INTO col VALUES (1, ?, '', '')", [created]);
  } else {
    const texts = [notetypes.map(notetypeJson), Object.entries({ 1: "Default", ...decks }).map(deckJson)];
    const objects = texts.map((entries) => `{${entries.map(([id, json]) => `"${id}": ${json}`).join(", ")}}`);
    connection.run("INSERT INTO col VALUES (1, ?, ?, ?)", [created, ...objects]);
  }
  writeNotes(connection, notes);
  connection.run("COMMIT");
  connection.raw.exec(sql);
  const bytes = capi.sqlite3_js_db_export(connection.raw);
  connection.close();
  return bytes;
}

type JsonEntry = readonly [id: string, json: string];

/** Assembles the JSON by hand, because an id may be too long for a JavaScript number. */
const withId = (id: SourceId, object: object): JsonEntry => [
  `${id}`,
  JSON.stringify({ id: "%", ...object }).replace('"%"', `${id}`),
];

function deckJson([id, name]: [string, string]): JsonEntry {
  return withId(BigInt(id), { name, mod: 50, usn: 0, collapsed: false, newToday: [0, 0], dyn: 0, conf: 1 });
}

function notetypeJson({
  id,
  name,
  type = 0,
  mod = 100,
  fields,
  templates,
  ...more
}: PartsNotetype): JsonEntry {
  return withId(id, {
    ...more,
    name,
    type,
    mod,
    usn: 0,
    sortf: 0,
    did: null,
    flds: fields.map((field, ord) => ({
      name: field,
      ord,
      sticky: false,
      rtl: false,
      font: "Arial",
      size: 20,
    })),
    tmpls: templates.map(([qfmt, afmt], ord) => ({ name: `Card ${ord + 1}`, ord, qfmt, afmt, did: null })),
  });
}

function writeTables(
  connection: SqliteConnection,
  { decks, notetypes }: Required<Pick<PackageParts, "decks" | "notetypes">>,
) {
  const insert = (table: string, values: SqlValue[]) =>
    connection.run(`INSERT INTO ${table} VALUES (${values.map(() => "?").join(", ")})`, values);
  for (const [id, name] of Object.entries({ 1: "Default", ...decks }))
    insert("decks", [BigInt(id), name.replaceAll("::", "\x1f"), 50, new Uint8Array()]);
  for (const { id, name, type = 0, mod = 100, css = "", originalStockKind = 0, ...parts } of notetypes) {
    const settings = protobuf([
      [1, type],
      [3, css],
      [9, originalStockKind],
    ]);
    insert("notetypes", [id, name, mod, settings]);
    parts.fields.forEach((field, ord) => {
      insert("fields", [
        id,
        ord,
        field,
        protobuf([
          [3, "Arial"],
          [4, 20],
        ]),
      ]);
    });
    parts.templates.forEach(([question, answer], ord) => {
      insert("templates", [
        id,
        ord,
        `Card ${ord + 1}`,
        protobuf([
          [1, question],
          [2, answer],
        ]),
      ]);
    });
  }
}

const cardDefaults = {
  ord: 0,
  mod: 100,
  usn: 0,
  type: 0,
  queue: 0,
  due: 1,
  ivl: 0,
  factor: 0,
  reps: 0,
  lapses: 0,
};
const moreCardDefaults = { left: 0, odue: 0, odid: 0, flags: 0, data: "{}" };

function writeNotes(connection: SqliteConnection, notes: Iterable<PartsNote>) {
  const rowOf = (values: SqlValue[]) => `VALUES (${values.map(() => "?").join(", ")})`;
  for (const { id, guid, fields, mid = testNotetypeId, mod = 100, tags = "", cards = [{}] } of notes) {
    const note = [id, guid, mid, mod, 0, tags, fields.join(fieldSeparator), fields[0] ?? "", 0, 0, ""];
    connection.run(`INSERT INTO notes ${rowOf(note)}`, note);
    cards.forEach((card, index) => {
      const own = { id: BigInt(id) * 10n + BigInt(index), nid: id, did: testDeckId };
      const values = Object.values({ ...own, ...cardDefaults, ord: index, ...moreCardDefaults, ...card });
      connection.run(`INSERT INTO cards ${rowOf(values)}`, values);
    });
  }
}

type ProtobufField = readonly [field: number, value: number | string | Uint8Array];

export function protobuf(fields: readonly ProtobufField[]): Uint8Array {
  const varint = (value: number): number[] =>
    value < 128 ? [value] : [(value % 128) + 128, ...varint(Math.floor(value / 128))];
  const parts = fields.map(([field, value]) => {
    if (typeof value === "number") return [...varint(field * 8), ...varint(value)];
    const bytes = asBytes(value);
    return [...varint(field * 8 + 2), ...varint(bytes.length), ...bytes];
  });
  return Uint8Array.from(parts.flat());
}

/** Returns a zstd frame with uncompressed blocks. */
export function zstdFrame(bytes: Uint8Array): Uint8Array {
  const maxBlockSize = 128 * 1024;
  const head = new DataView(new ArrayBuffer(9));
  head.setUint32(0, 0xfd2fb528, true);
  // A single segment, with its length in four bytes.
  head.setUint8(4, 0b1010_0000);
  head.setUint32(5, bytes.length, true);
  const parts: Uint8Array[] = [new Uint8Array(head.buffer)];
  for (let at = 0; at === 0 || at < bytes.length; at += maxBlockSize) {
    const block = bytes.subarray(at, at + maxBlockSize);
    const isLast = at + maxBlockSize >= bytes.length;
    const blockHead = block.length * 8 + (isLast ? 1 : 0);
    parts.push(Uint8Array.of(blockHead & 255, (blockHead >> 8) & 255, blockHead >> 16), block);
  }
  return joinBytes(parts);
}
