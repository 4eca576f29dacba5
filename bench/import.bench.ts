/*
 * Measures how long the app takes to import a large generated package, against reading the same
 * archive and inserting its rows directly. The package is built once and kept in the browser's
 * private file system, and both sides read it from there. Each side writes the same note ids, so
 * the undo statements have to run between two measurements.
 */
import type { SqlValue } from "../src/core/db/engine/SqliteConnection";
import { openInMemory } from "../src/core/db/setup/openTestCollection";
import { buildPackage, testDeckId, testNotetypeId } from "../src/features/import/read/buildPackage";
import { PackageArchive } from "../src/features/import/read/PackageArchive";
import { openInMemory as openPackageInMemory } from "../src/features/import/read/packageDatabase";
import { analysePackage, importPackage } from "../src/features/import/read/packageImport";
import type { Bench } from "./bench";

const noteCount = 50_000;
const mediaCount = 5000;
/**
 * Note ids run from here up to, but not including, firstNote + noteCount. The undo statements find
 * the notes and their cards by this range, so ids and range must change together.
 */
const firstNote = 1_700_000_000_000;
const deck = { id: testDeckId, name: "Bench::Spanish" };

/** Half of the cards have been studied. Every fifth note has a picture of 20 kB. */
function* notes() {
  for (let index = 0; index < noteCount; index += 1) {
    // The 10,000 notes with a picture share 5,000 files, so each file is used twice: notes 0 and
    // 25,000 both show bench-0.jpg.
    const picture = index % 5 === 0 ? `<img src="bench-${(index / 5) % mediaCount}.jpg">` : "";
    yield {
      id: firstNote + index,
      guid: `import${index}`,
      fields: [
        `la palabra número ${index} ${picture}`,
        `the meaning of word ${index}, and a <i>sentence</i> with it`,
      ],
      tags: ` unit${index % 40} `,
      cards: [
        index % 2 ? { type: 2, queue: 2, due: 400 + (index % 90), ivl: 1 + (index % 200), reps: 4 } : {},
      ],
    };
  }
}

async function buildLargePackage(): Promise<File> {
  // Random bytes hardly compress, so the media really amount to about 100 MB. A single call of
  // getRandomValues may fill at most 65,536 bytes.
  const media = Array.from({ length: mediaCount }, (_, index) => [
    `bench-${index}.jpg`,
    crypto.getRandomValues(new Uint8Array(20_000)),
  ]);
  return buildPackage({
    decks: { [deck.id]: deck.name },
    notes: notes(),
    media: Object.fromEntries(media),
  });
}

/** Stored on the device, so that page and worker read the package like one from the phone. */
async function packageFile(): Promise<File> {
  const root = await navigator.storage.getDirectory();
  const handle = await root.getFileHandle("bench.apkg", { create: true });
  // An empty file has just been created, or its writing was never closed, since the content only
  // appears on close. A filled file is reused, so a change to notes() shows only after it is
  // deleted.
  if ((await handle.getFile()).size === 0) {
    const writable = await handle.createWritable();
    await writable.write(await buildLargePackage());
    await writable.close();
  }
  return new File([await handle.getFile()], "bench.apkg");
}

type Rows = readonly (readonly SqlValue[])[];
let packageRows: Promise<Record<"notes" | "cards", Rows>> | undefined;

/** Called in the first round only, which does not affect the median. */
async function readRows(archive: PackageArchive) {
  const { sqlite } = await openInMemory();
  const { connection } = await openPackageInMemory(sqlite, await archive.stream("collection.anki2"));
  // The column names are dropped here. The floor's INSERT names no columns either, so both
  // databases need the same columns in the same order.
  const rowsOf = (table: string): Rows =>
    connection.rows<Record<string, SqlValue>>(`SELECT * FROM ${table}`).map((row) => Object.values(row));
  return { notes: rowsOf("notes"), cards: rowsOf("cards") };
}

export const importBenches: readonly Bench[] = [
  {
    name: "import: 50,000 notes with 5,000 media files",
    rounds: 5,
    async app(database) {
      // Media that are left from the previous round would save this one their import.
      const root = await navigator.storage.getDirectory();
      // removeEntry rejects if the directory does not exist, so that rejection is ignored.
      await root.removeEntry("collection.packs", { recursive: true }).catch(() => {});
      const { packageId } = await database.runJob(analysePackage, { file: await packageFile() });
      await database.runJob(importPackage, { packageId, policy: "never" });
    },
    async floor(connection) {
      const archive = await PackageArchive.open(await packageFile());
      packageRows ??= readRows(archive);
      const rows = await packageRows;
      // The bytes are read and dropped: the floor pays for reading the media, but not for storing
      // them.
      for (const name of archive.names()) await archive.read(name);
      connection.transaction(() => {
        for (const table of ["notes", "cards"] as const) {
          // One placeholder for each column, counted on the first row: three values give "?, ?,
          // ?". Both tables need at least one row.
          const places = rows[table][0]!.map(() => "?").join(", ");
          connection.runMany(`INSERT INTO ${table} VALUES (${places})`, rows[table]);
        }
      });
    },
    undo: `
      DELETE FROM cards WHERE nid >= ${firstNote} AND nid < ${firstNote + noteCount};
      DELETE FROM notes WHERE id >= ${firstNote} AND id < ${firstNote + noteCount};
      DELETE FROM media WHERE fname LIKE 'bench-%';
      DELETE FROM notetypes WHERE id = ${testNotetypeId};
      DELETE FROM decks WHERE name LIKE 'Bench%'`,
  },
];
