import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { CardId } from "../../core/db/ids";
import { DailyCardItem } from "./DailyCardItem";
import { readCardParts } from "./readCardParts";

/** Returns cards in the order of the ids. Those that no longer exist are left out. */
export async function loadCardItems(
  reader: CollectionReader,
  cardIds: readonly CardId[],
): Promise<DailyCardItem[]> {
  return (await readCardParts(reader, cardIds)).map((parts) => new DailyCardItem(parts));
}
