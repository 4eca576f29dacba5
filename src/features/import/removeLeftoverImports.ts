import { AppLogger } from "../../core/AppLogger";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { needsMediaCleanup } from "../../core/db/storedMedia";
import { mediaPacks } from "../../platform/MediaStore";
import { collectUnusedMedia } from "./collectUnusedMedia";
import { folderPrefix } from "./read/packageDatabase";

let removal: Promise<void> | undefined;
const searchController = new AbortController();

/**
 * Removes the files of killed imports and the unused media of deleted decks. Runs at start-up. An import that
 * starts with the app must wait for it (`finishLeftoverRemoval`), or its own files would be removed.
 */
export function removeLeftoverImports(collection: AppDatabase) {
  removal = removeLeftovers(collection).catch((error) =>
    AppLogger.warning("[Import] Could not remove leftover files, the next start will retry", error),
  );
}

/** Stops the search for unused media, which can take long, and waits for the rest. */
export async function finishLeftoverRemoval() {
  searchController.abort();
  await removal;
}

async function removeLeftovers(collection: AppDatabase) {
  await mediaPacks.refresh();
  // Without packs, the collection need not be searched.
  if (mediaPacks.names().length > 0 && (await needsMediaCleanup(collection)))
    await removeUnusedPacks(collection).catch((error) => {
      if (!searchController.signal.aborted) throw error;
    });
  await mediaPacks.removeUnfinished(async (names) => {
    const storedMedia = await collection.runSelect(
      "SELECT 1 FROM media WHERE fname IN (SELECT value FROM json_each(?)) LIMIT 1",
      [JSON.stringify(names)],
    );
    return storedMedia.length > 0;
  });
  const root = await navigator.storage.getDirectory();
  for await (const name of root.keys())
    if (name.startsWith(folderPrefix)) await root.removeEntry(name, { recursive: true });
}

async function removeUnusedPacks(collection: AppDatabase) {
  const packs = mediaPacks.namesByPack();
  const unused = await collectUnusedMedia(collection, packs.values(), searchController.signal);
  for (const [key, names] of packs) if (unused.has(names)) await mediaPacks.remove(key);
}
