import type { AnkiCard } from "../../core/db/AnkiCard";
import type { DeckConfig } from "../../core/db/DeckConfig";
import type { SqliteConnection } from "../../core/db/engine/SqliteConnection";
import { joinTags, splitTags } from "../../core/db/tags";

/** How a leech was treated. Leeches are cards that the learner forgets again and again. */
export type LeechAction = "tagged" | "suspended";

/** Other programs use this tag, too. */
const leechTag = "leech";

/** True when the lapses reach the threshold, and again after each further half of it. */
function isLeech(lapses: number, leechFails: number): boolean {
  const threshold = Math.max(1, leechFails);
  return lapses >= threshold && (lapses - threshold) % Math.ceil(threshold / 2) === 0;
}

/** Tags or suspends a card that was just forgotten, if it is a leech. `lapses` includes this time. */
export function treatLeech(
  connection: SqliteConnection,
  { card, lapses, options }: { card: AnkiCard; lapses: number; options: DeckConfig },
): LeechAction | undefined {
  const { leechFails, leechAction } = options.lapseConfig;
  if (!isLeech(lapses, leechFails)) return undefined;
  const [note] = connection.rows<{ tags: string }>("SELECT tags FROM notes WHERE id = ?", [card.nid]);
  if (note)
    connection.run("UPDATE notes SET tags = ? WHERE id = ?", [
      joinTags([...splitTags(note.tags), leechTag]),
      card.nid,
    ]);
  if (leechAction !== 1) return "tagged";
  connection.run("UPDATE cards SET queue = -1 WHERE id = ?", [card.id]);
  return "suspended";
}
