import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { Outcome } from "../../core/db/engine/changeCollection";
import type { CardId } from "../../core/db/ids";
import { keyed } from "../../core/state/keyed";
import { loaded } from "../../core/state/loaded";
import type { DailyCardItem } from "./DailyCardItem";
import { loadCardItems } from "./loadCardItems";
import { texts } from "./texts";

async function loadCardItem(reader: CollectionReader, cardId: CardId): Promise<DailyCardItem | undefined> {
  const [item] = await loadCardItems(reader, [cardId]);
  return item;
}

/** One card as it is now: an edit shows at once. */
export const cardItemProvider = keyed((cardId: CardId) =>
  loaded((get) => {
    get(collectionChangeCounter);
    return loadCardItem(get(appDatabaseProvider), cardId);
  }),
);

/** The card that a track of the audio player belongs to; the track names it by the text of its id. */
export async function findTrackCard(
  reader: CollectionReader,
  track: { cardId?: string },
): Promise<Outcome<DailyCardItem>> {
  if (!/^\d+$/.test(track.cardId ?? "")) return { ok: false, error: texts.trackWithoutCard };
  const item = await loadCardItem(reader, Number(track.cardId) as CardId);
  return item ? { ok: true, value: item } : { ok: false, error: texts.cardNotFound };
}
