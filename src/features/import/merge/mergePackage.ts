/*
 * Runs an import in two stages: media files are copied into a batch, then one write callback
 * merges decks, note types, media rows and notes, in that order. The order is needed, because
 * `deckOf` from the decks goes into the note types, and both `deckOf` and `findPlace` go into the
 * notes. `done` runs through both stages and feeds the progress. The batch is kept once the write
 * has resolved, and cancelled when a step after its opening throws.
 */
import { createYieldPoint } from "../../../core/db/engine/createYieldPoint";
import type { JobContext } from "../../../core/db/engine/DatabaseServer";
import { inSeconds } from "../../../core/db/engine/inSeconds";
import type { DeckId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { type StoredMedia, storeMediaStatement } from "../../../core/db/storedMedia";
import { fullestDeck } from "../../../core/text/deckNames";
import type { ImportPlatform, OpenPackage } from "../read/openPackage";
import type { ImportChoice, ImportProgress, ImportSummary } from "../read/packageImport";
import { copyMedia } from "./copyMedia";
import { IdAllocator } from "./IdAllocator";
import { mergeDecks } from "./mergeDecks";
import { mergeNotes } from "./mergeNotes";
import { mergeNotetypes } from "./mergeNotetypes";
import { renameMedia } from "./renameMedia";
import { saveMarketLink } from "./saveMarketLink";

/** For the progress: copying a media file takes about as long as merging so many notes. */
const notesPerFile = 4;

/** Imports a whole package into the collection, or nothing of it. */
export async function mergePackage(
  { archive, layout, database, collection: source, isOfMarket }: OpenPackage,
  { policy, marketDeckId }: ImportChoice,
  { media, now }: ImportPlatform,
  { read, write, report, signal }: JobContext<ImportProgress>,
): Promise<ImportSummary> {
  // With 10 files and 60 notes there are 100 steps, so a pause after five files reports 0.2.
  const steps = layout.media.length * notesPerFile + source.noteCount;
  let done = 0;
  const pause = createYieldPoint(signal, { onPause: () => report(done / steps) });
  const checksums = await read((collection) =>
    collection.rows<StoredMedia>("SELECT fname, csum FROM media WHERE csum IS NOT NULL"),
  );
  const batch = await media.writeMany();
  try {
    // Media are copied first, but become visible together with the cards: neither exists without the other.
    const copied = await copyMedia(archive, layout, {
      collectionMedia: media,
      checksums: new Map(checksums.map(({ fname, csum }) => [fname, csum])),
      batch,
      onCopied: () => {
        done += notesPerFile;
        return pause();
      },
    });
    const summary = await write(async (collection) => {
      const started = now();
      // Decks, note types and notes draw their ids from this one allocator.
      const ids = new IdAllocator(started);
      // Note types and notes must be renamed by the same numbers, or templates and fields would
      // refer to different files.
      const rename = (text: string) => renameMedia(text, copied.numbers);
      const deckOf = mergeDecks(collection, {
        source: database.connection,
        decks: source.decks,
        ids,
        now: started,
      });
      // Of the package's decks, only those with cards are passed on, in the package's order.
      const findPlace = await mergeNotetypes(
        collection,
        source.notetypes.map((notetype) => renameInNotetype(notetype, rename)),
        {
          source: database.connection,
          decks: source.decks.map(({ id }) => id).filter((id) => source.cardCounts.get(id)),
          deckOf,
          ids,
          now: started,
        },
      );
      for (const file of copied.stored) {
        const { sql, params } = storeMediaStatement(file, started);
        collection.run(sql, params);
      }
      const merged = mergeNotes(collection, database.connection, {
        policy,
        isOfMarket,
        created: source.created,
        now: inSeconds(started),
        ids,
        findPlace,
        deckOf,
        rename,
      });
      let cardCount = 0;
      let duplicateCount = 0;
      const cardCountByDeck = new Map<DeckId, number>();
      for (const { cards, duplicates, decks } of merged) {
        cardCount += cards;
        duplicateCount += duplicates;
        // A deck counts once for each time that an entry lists it: `decks` of [5, 5, 7] adds two
        // to deck 5 and one to deck 7.
        for (const id of decks) cardCountByDeck.set(id, (cardCountByDeck.get(id) ?? 0) + 1);
        done += 1;
        // `done` already includes the files: after three of them it is 12, so the first pause here
        // comes after 88 notes.
        if (done % 100 === 0) await pause();
      }
      // Finishing inside the callback lets a failure here reject the write too, before the batch
      // is kept.
      await batch.finish();
      // Read only now, so that decks added by the merge are found too.
      const decks = collection.rows<{ id: DeckId; name: string }>("SELECT id, name FROM decks");
      const deckId = fullestDeck(decks, cardCountByDeck)?.id;
      if (deckId && marketDeckId) saveMarketLink(collection, deckId, marketDeckId);
      return {
        deckId,
        cardCount,
        duplicateCount,
        missingMedia: copied.missing,
      };
    });
    await batch.keep();
    return summary;
  } catch (error) {
    await batch.cancel();
    throw error;
  }
}

function renameInNotetype(notetype: AnkiNotetype, rename: (text: string) => string): AnkiNotetype {
  return {
    ...notetype,
    css: rename(notetype.css),
    tmpls: notetype.tmpls.map((template) => ({
      ...template,
      qfmt: rename(template.qfmt),
      afmt: rename(template.afmt),
    })),
  };
}
