import { type AnkiCard, wasLearnt } from "../../core/db/AnkiCard";
import type { DeckConfig } from "../../core/db/DeckConfig";
import type { AppDatabase, CollectionReader } from "../../core/db/engine/AppDatabase";
import { inSeconds } from "../../core/db/engine/inSeconds";
import type { SqliteConnection } from "../../core/db/engine/SqliteConnection";
import type { CardId, NoteId } from "../../core/db/ids";
import { endOfStudyDay } from "../../core/text/days";

/**
 * Siblings are the other cards of a note. Right after one of them, the learner would know their answers. If
 * the deck's options say so, they are buried, which means moved to another day: sessions leave them out, and
 * an answer moves them.
 */

/** Whether a deck's options bury siblings after a new card (or one in its first steps), or after a review. */
export interface BuryOptions {
  readonly buriesAfterNew: 0 | 1 | boolean | null;
  readonly buriesAfterReview: 0 | 1 | boolean | null;
}

const buryOptionsOf = ({ newConfig, revConfig }: DeckConfig): BuryOptions => ({
  buriesAfterNew: newConfig.bury || revConfig.minSpace > 1,
  buriesAfterReview: revConfig.bury || revConfig.minSpace > 1,
});

/** The same in SQL. `option` reads one of a preset's options. */
export const buryOptionsSql = (option: (path: string) => string): Record<keyof BuryOptions, string> => ({
  buriesAfterNew: `${option("newConfig.bury")} OR ${option("revConfig.minSpace")} > 1`,
  buriesAfterReview: `${option("revConfig.bury")} OR ${option("revConfig.minSpace")} > 1`,
});

const buries = (options: BuryOptions | undefined, card: Pick<AnkiCard, "type">) =>
  Boolean(wasLearnt(card) ? options?.buriesAfterReview : options?.buriesAfterNew);

/** SQL: how often a card was buried since its last answer. `data` has the number. */
const waits = "coalesce(json_extract(iif(json_valid(data), data, '{}'), '$.waits'), 0)";

/**
 * SQL for a row of `cards`: whether it can be buried. If cards were buried every time, some would never come.
 * A review can be buried once, so that it is not forgotten, and a new card once for each sibling. Few cards
 * were buried before, so siblings are rarely counted.
 */
export const canWait = `(${waits} = 0 OR
  queue = 0 AND ${waits} < (SELECT count(*) - 1 FROM cards AS others WHERE others.nid = cards.nid))`;

/** The queue of buried new cards. Buried reviews get a later due date instead. */
const buriedQueue = -2;

/** @returns The buried cards. */
export function burySiblings(
  connection: SqliteConnection,
  { card, options, now }: { card: AnkiCard; options: DeckConfig; now: number },
): CardId[] {
  if (!buries(buryOptionsOf(options), card)) return [];
  const until = endOfStudyDay(now, Math.max(options.revConfig.minSpace, 1) - 1);
  const buriedCards = connection.rows<{ id: CardId }>(
    `UPDATE cards SET queue = iif(queue = 0, ${buriedQueue}, queue), due = iif(queue = 0, due, ?1), mod = ?2, usn = -1,
       data = json_set(iif(json_valid(data), data, '{}'), '$.waits', ${waits} + 1)
     WHERE nid = ?3 AND id <> ?4 AND (queue = 0 OR (queue = 2 AND due < ?1)) AND ${canWait} RETURNING id`,
    [until, inSeconds(now), card.nid, card.id],
  );
  return buriedCards.map(({ id }) => id);
}

const isBuried = `did IN (SELECT id FROM decks) AND queue = ${buriedQueue} AND mod < ?`;

/** Whether new cards are buried until a later study day than that of `now`. */
export async function hasBuriedCards(reader: CollectionReader, now: number): Promise<boolean> {
  return (
    (await reader.runSelect(`SELECT 1 FROM cards WHERE ${isBuried} LIMIT 1`, [endOfStudyDay(now)])).length > 0
  );
}

/** Unburies new cards when a new study day has begun. */
export async function unburySiblings(database: AppDatabase, now: number): Promise<void> {
  const since = endOfStudyDay(now, -1);
  const buriedCards = await database.runSelect(`SELECT 1 FROM cards WHERE ${isBuried} LIMIT 1`, [since]);
  if (buriedCards.length === 0) return;
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement(`UPDATE cards SET queue = type WHERE ${isBuried}`, [since]),
  );
}

interface Sibling extends Pick<AnkiCard, "type"> {
  readonly nid: NoteId;
  /** The result of the SQL in `canWait`. */
  readonly canWait: 0 | 1;
}

/** The notes of which a session already has a card that will bury the others. */
export class BuryingNotes {
  readonly ids = new Set<NoteId>();

  add(card: Sibling, options: BuryOptions | undefined) {
    if (buries(options, card)) this.ids.add(card.nid);
  }

  has({ nid, canWait }: Sibling): boolean {
    return canWait === 1 && this.ids.has(nid);
  }
}
