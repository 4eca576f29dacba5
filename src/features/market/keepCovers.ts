import { AppLogger } from "../../core/AppLogger";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { DeckId } from "../../core/db/ids";
import type { ApiClient } from "../../core/net/ApiClient";
import { ApiException } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { apiCodes } from "../../core/net/contract/endpoint";
import { type MarketDeckId, marketDeckDetail } from "../../core/net/contract/market";
import { resolveServerUrl } from "../../core/net/serverPaths";
import { atom } from "../../core/state/atom";
import { asDataUri } from "../../platform/asDataUri";

/** Stores the market's pictures for installed decks that have none yet. */
export const keepCovers = atom(null, async (get) => {
  const database = get(appDatabaseProvider);
  const decks = await database.runSelect<{ id: DeckId; marketDeckId: MarketDeckId }>(
    `SELECT decks.id, market_deck_id AS marketDeckId
     FROM deck_market_link JOIN decks ON decks.id = deck_id WHERE cover IS NULL`,
  );
  for (const { id, marketDeckId } of decks)
    try {
      const cover = await findCover(get(apiClientProvider), marketDeckId);
      await database.runInDatabaseTransaction((transaction) =>
        transaction.runStatement("UPDATE decks SET cover = ? WHERE id = ?", [cover, id]),
      );
    } catch (error) {
      AppLogger.warning("[Market] Could not fetch a deck's picture; the next start tries again", error);
    }
});

/** Returns the picture as a data URL, or an empty string if the deck has none. */
async function findCover(client: ApiClient, deckId: MarketDeckId): Promise<string> {
  try {
    const deck = await client.call(marketDeckDetail, { deck_id: deckId }, { isBackground: true });
    return deck.image_url ? await readPicture(resolveServerUrl(deck.image_url)) : "";
  } catch (error) {
    if (error instanceof ApiException && error.code === apiCodes.notFound) return "";
    throw error;
  }
}

/** In pixels, sharp on the largest tile. Drawings and other small files are stored unchanged. */
const height = 160;
const smallFile = 16 * 1024;

async function readPicture(address: string): Promise<string> {
  const answer = await fetch(address, { signal: AbortSignal.timeout(20_000) });
  if (!answer.ok) throw new Error(`The picture could not be loaded: ${answer.status}`);
  const file = await answer.blob();
  // A login page would be stored as the deck's picture for good.
  if (!file.type.startsWith("image/")) throw new Error(`${address} is no picture: ${file.type}`);
  if (file.size <= smallFile) return asDataUri(file);
  const bitmap = await createImageBitmap(file, { resizeHeight: height, resizeQuality: "high" });
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext("2d")!.drawImage(bitmap, 0, 0);
  bitmap.close();
  return asDataUri(await canvas.convertToBlob({ type: "image/webp", quality: 0.85 }));
}
