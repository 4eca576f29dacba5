import { type AnkiCard, wasLearnt } from "../../core/db/AnkiCard";
import type { DeckConfig } from "../../core/db/DeckConfig";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { inSeconds } from "../../core/db/engine/inSeconds";
import type { SqliteConnection } from "../../core/db/engine/SqliteConnection";
import type { CardId } from "../../core/db/ids";
import { type Day, startOfDay } from "../../core/text/days";
import { endOfDay } from "./due";

/** The queue of a new card that waits for tomorrow. A review waits by its due day. */
const postponed = -2;

/**
 * After one card of a note, the others would be answered from what was just seen. Where the deck's options say so, they
 * come on another day.
 *
 * @returns Those that wait now.
 */
export function postponeSiblings(
  connection: SqliteConnection,
  { card, options, now }: { card: AnkiCard; options: DeckConfig; now: number },
): CardId[] {
  const { newConfig, revConfig } = options;
  const { bury } = wasLearnt(card) ? revConfig : newConfig;
  if (!bury && revConfig.minSpace <= 1) return [];
  const until = endOfDay(now, Math.max(revConfig.minSpace, 1) - 1);
  const mod = inSeconds(now);
  const waiting = connection.rows<{ id: CardId }>(
    `UPDATE cards SET queue = iif(queue = 0, ${postponed}, queue), due = iif(queue = 0, due, ?), mod = ?, usn = -1
     WHERE nid = ? AND id <> ? AND (queue = 0 OR (queue = 2 AND due < ?)) RETURNING id`,
    [until, mod, card.nid, card.id, until],
  );
  return waiting.map(({ id }) => id);
}

/** On a new day, new cards that had to wait for it are new again. */
export async function returnPostponed(database: AppDatabase, today: Day): Promise<void> {
  const condition = `did IN (SELECT id FROM decks) AND queue = ${postponed} AND mod < ?`;
  const since = inSeconds(startOfDay(today));
  const waiting = await database.runSelect(`SELECT 1 FROM cards WHERE ${condition} LIMIT 1`, [since]);
  if (waiting.length === 0) return;
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement(`UPDATE cards SET queue = type WHERE ${condition}`, [since]),
  );
}
