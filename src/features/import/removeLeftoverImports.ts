import { AppLogger } from "../../core/AppLogger";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { isMediaInDoubt } from "../../core/db/storedMedia";
import { mediaPacks } from "../../platform/MediaStore";
import { forgetUnusedMedia } from "./forgetUnusedMedia";
import { folderPrefix } from "./read/packageDatabase";

let removal: Promise<void> | undefined;
const looking = new AbortController();

/**
 * At start-up: an app that was killed during an import left its files behind, and so did decks that were deleted. Nobody
 * else removes them. A package that the app was started with waits for that, so that its own files stay.
 */
export function removeLeftoverImports(collection: AppDatabase) {
  removal = removeLeftovers(collection).catch((error) =>
    AppLogger.warning("[Import] Leftovers stay until the next start", error),
  );
}

/** Nobody waits for a look through a hundred thousand notes. */
export async function hurryLeftovers() {
  looking.abort();
  await removal;
}

async function removeLeftovers(collection: AppDatabase) {
  await mediaPacks.refresh();
  // Without packs, the collection is left to whoever needs it.
  if (mediaPacks.names().length > 0 && (await isMediaInDoubt(collection)))
    await removeUnusedPacks(collection).catch((error) => {
      if (!looking.signal.aborted) throw error;
    });
  await mediaPacks.removeUnfinished(async (names) => {
    const found = await collection.runSelect(
      "SELECT 1 FROM media WHERE fname IN (SELECT value FROM json_each(?)) LIMIT 1",
      [JSON.stringify(names)],
    );
    return found.length > 0;
  });
  const root = await navigator.storage.getDirectory();
  for await (const name of root.keys())
    if (name.startsWith(folderPrefix)) await root.removeEntry(name, { recursive: true });
}

async function removeUnusedPacks(collection: AppDatabase) {
  const packs = mediaPacks.namesByPack();
  const unused = await forgetUnusedMedia(collection, packs.values(), looking.signal);
  for (const [key, names] of packs) if (unused.has(names)) await mediaPacks.remove(key);
}
