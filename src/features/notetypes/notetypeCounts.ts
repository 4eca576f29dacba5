import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { keyed } from "../../core/state/keyed";
import { loaded } from "../../core/state/loaded";

/** How many notes each note type has; one without notes is missing. */
export const noteCountsByNotetypeProvider = loaded(async (get) => {
  get(collectionChangeCounter);
  const rows = await get(appDatabaseProvider).runSelect<{ mid: NotetypeId; count: number }>(
    "SELECT mid, count(*) AS count FROM notes GROUP BY mid",
  );
  return new Map(rows.map(({ mid, count }) => [mid, count]));
});

/** How many cards a note type has, also while they are suspended. */
export const cardCountOfNotetype = keyed((id: NotetypeId) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    return AnkiNotetypeRepository.countCards(get(appDatabaseProvider), id);
  }),
);

/** How many cards of each number a note type has. Suspended ones do not count. */
export const cardCountsByTemplate = loaded(async (get) => {
  get(collectionChangeCounter);
  const rows = await get(appDatabaseProvider).runSelect<{ mid: NotetypeId; ord: number; count: number }>(
    `SELECT mid, ord, count(*) AS count FROM cards JOIN notes ON notes.id = nid
     WHERE queue <> -1 GROUP BY mid, ord`,
  );
  const counts = new Map<NotetypeId, Map<number, number>>();
  for (const { mid, ord, count } of rows) {
    const ofType = counts.get(mid) ?? new Map<number, number>();
    counts.set(mid, ofType.set(ord, count));
  }
  return counts;
});

/** The cards that one template makes; in a cloze type all cards come from the one there is. */
export function cardCountOf(
  counts: ReadonlyMap<NotetypeId, ReadonlyMap<number, number>> | undefined,
  { id, type }: Pick<AnkiNotetype, "id" | "type">,
  ord: number,
): number {
  const ofType = counts?.get(id);
  if (type !== 1) return ofType?.get(ord) ?? 0;
  return [...(ofType?.values() ?? [])].reduce((sum, count) => sum + count, 0);
}
