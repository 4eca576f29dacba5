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

/** Decks from the market are known by their pictures there: those that lack theirs get it, for good. */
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
      AppLogger.warning("[Market] A deck has no picture until the next start", error);
    }
});

/** An address that holds the picture; empty where there is none. */
async function findCover(client: ApiClient, deckId: MarketDeckId): Promise<string> {
  try {
    const deck = await client.call(marketDeckDetail, { deck_id: deckId }, { isBackground: true });
    return deck.image_url ? await readPicture(resolveServerUrl(deck.image_url)) : "";
  } catch (error) {
    if (error instanceof ApiException && error.code === apiCodes.notFound) return "";
    throw error;
  }
}

/** Sharp on the largest tile. Drawings and small pictures stay as they are. */
const height = 160;
const smallFile = 16 * 1024;

async function readPicture(address: string): Promise<string> {
  const answer = await fetch(address, { signal: AbortSignal.timeout(20_000) });
  if (!answer.ok) throw new Error(`No picture: ${answer.status}`);
  const file = await answer.blob();
  if (file.size <= smallFile) return asDataUri(file);
  const bitmap = await createImageBitmap(file, { resizeHeight: height, resizeQuality: "high" });
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext("2d")!.drawImage(bitmap, 0, 0);
  bitmap.close();
  return asDataUri(await canvas.convertToBlob({ type: "image/webp", quality: 0.85 }));
}
