import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { atomFamily } from "../../core/state/atomFamily";
import { loaded } from "../../core/state/loaded";

/** The number of notes by note type. Types without notes are missing. */
export const noteCountsByNotetypeProvider = loaded(async (get) => {
  get(collectionChangeCounter);
  const rows = await get(appDatabaseProvider).runSelect<{ mid: NotetypeId; count: number }>(
    "SELECT mid, count(*) AS count FROM notes GROUP BY mid",
  );
  return new Map(rows.map(({ mid, count }) => [mid, count]));
});

/** The number of cards of a note type, including suspended ones. */
export const cardCountOfNotetype = atomFamily((id: NotetypeId) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    return AnkiNotetypeRepository.countCards(get(appDatabaseProvider), id);
  }),
);

/** The number of cards by note type and `ord`, without suspended ones. */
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

/** Returns the number of a template's cards. In a cloze type, all cards belong to its only template. */
export function cardCountOf(
  counts: ReadonlyMap<NotetypeId, ReadonlyMap<number, number>> | undefined,
  { id, type }: Pick<AnkiNotetype, "id" | "type">,
  ord: number,
): number {
  const ofType = counts?.get(id);
  if (type !== 1) return ofType?.get(ord) ?? 0;
  return [...(ofType?.values() ?? [])].reduce((sum, count) => sum + count, 0);
}
