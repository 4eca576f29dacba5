/*
 * Implements analysis, import and release of a package, which share a map of open packages.
 * Analysis opens a package, counts its duplicates and keeps it open under a random id. Import or
 * release later takes it out of the map by that id and closes its database. A package therefore
 * stays open for as long as neither of them has run.
 */
import type { JobKey } from "../../core/db/engine/AppDatabase";
import { createYieldPoint } from "../../core/db/engine/createYieldPoint";
import { Refusal } from "../../core/db/engine/DatabaseError";
import { type DatabaseJob, databaseJob, type JobContext } from "../../core/db/engine/DatabaseServer";
import type { SqliteConnection } from "../../core/db/engine/SqliteConnection";
import { findPresentNotes } from "./merge/findPresentNotes";
import { mergePackage } from "./merge/mergePackage";
import { isFileGone } from "./read/isFileGone";
import { type ImportPlatform, type OpenPackage, openPackage } from "./read/openPackage";
import { analysePackage, type ImportProgress, importPackage, releasePackage } from "./read/packageImport";
import type { SourceId } from "./read/safeId";
import { texts } from "./texts";

type Context = JobContext<ImportProgress>;

/** Implements the jobs of `packageImport` in the database worker. */
export function importJobs(platform: ImportPlatform): Readonly<Record<string, DatabaseJob>> {
  const openPackages = new Map<string, OpenPackage>();

  // Looking up a package also removes it, so only one job can own and close it. A second import
  // with the same id is refused, and a second release does nothing.
  function take(packageId: string): OpenPackage | undefined {
    const opened = openPackages.get(packageId);
    openPackages.delete(packageId);
    return opened;
  }

  return {
    ...job(analysePackage, async (file, context) => {
      const opened = await openPackage(file, platform, context);
      const { names, collection, database } = opened;
      try {
        const packageId = crypto.randomUUID();
        const duplicateCount = await countDuplicates(database.connection, context);
        // Must come before the package enters the map: a cancelled analysis throws here and closes
        // the database below. After this line the caller gets the id and has to release the
        // package.
        context.signal.throwIfAborted();
        openPackages.set(packageId, opened);
        const { cardCount, tagCount } = collection;
        return { packageId, deckNames: names, cardCount, tagCount, duplicateCount };
      } catch (error) {
        // Only a failed analysis closes the database. After a success it stays open for the
        // import.
        await database.close();
        throw error;
      }
    }),

    ...job(importPackage, async ({ packageId, ...choice }, context) => {
      const opened = take(packageId);
      if (!opened) throw new Refusal(texts.notAnalysed);
      try {
        return await mergePackage(opened, choice, platform, context);
      } finally {
        // Also runs if the merge fails or is cancelled, so another attempt needs a new analysis.
        await opened.database.close();
      }
    }),

    ...job(releasePackage, async ({ packageId }) => {
      await take(packageId)?.database.close();
    }),
  };
}

function job<Input, Output, Progress>(
  key: JobKey<Input, Output, Progress>,
  run: DatabaseJob<Input, Output, Progress>,
) {
  return databaseJob(key, async (input, context) => {
    try {
      return await run(input, context);
    } catch (error) {
      // A lost file becomes a refusal with its own text, while other errors pass through
      // unchanged.
      throw isFileGone(error) ? new Refusal(texts.fileLost) : error;
    }
  });
}

async function countDuplicates(source: SqliteConnection, { read, signal }: Context): Promise<number> {
  const pause = createYieldPoint(signal);
  let count = 0;
  // The smallest 64-bit integer, so that paging starts before negative ids as well.
  let last: SourceId = -(2n ** 63n);
  for (;;) {
    // Pages by id: each query continues after the last note of the previous page, up to 2000 at a
    // time. The join drops notes without cards, and CROSS JOIN makes SQLite keep `notes` as the
    // outer table.
    const notes: { id: SourceId; guid: string; cards: number }[] = source.rows(
      `SELECT notes.id, guid, count(*) AS cards FROM notes CROSS JOIN cards ON nid = notes.id
       WHERE notes.id > ? GROUP BY notes.id ORDER BY notes.id LIMIT 2000`,
      [last],
    );
    if (notes.length === 0) return count;
    last = notes.at(-1)!.id;
    const guids = notes.map(({ guid }) => guid);
    const present = await read((collection) => findPresentNotes(collection, guids));
    const duplicates = new Set(present.filter(({ hasCards }) => hasCards).map(({ guid }) => guid));
    // Counts cards, not notes: a note with three cards adds 3 if the collection has its guid on a
    // note with cards.
    for (const { guid, cards } of notes) if (duplicates.has(guid)) count += cards;
    await pause();
  }
}
