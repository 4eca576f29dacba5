import { DeckRepository, deckIdsWithDescendants } from "../../core/db/DeckRepository";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { DeckConfigId, DeckId } from "../../core/db/ids";
import { endOfStudyDay } from "../../core/text/days";
import { presetOfDeck } from "./decksToday";
import { pileConditions } from "./due";
import { daysUntilExam } from "./exam";

interface Pace {
  /** The studied deck, including its subdecks. Without one, all decks. */
  readonly deckId?: DeckId;
  readonly now: number;
  readonly cardsPerDay: number;
}

/** Returns the days until the next exam for which too many cards are due, at this pace from tomorrow on. */
export async function findLateExam(
  reader: CollectionReader,
  { deckId, now, cardsPerDay }: Pace,
): Promise<number | undefined> {
  const decks = deckId === undefined ? undefined : await deckIdsWithDescendants(reader, deckId);
  const dueByPreset = await reader.runSelect<{ preset: DeckConfigId; count: number }>(
    `SELECT ${presetOfDeck} AS preset, count(*) AS count FROM cards JOIN decks ON decks.id = did
     WHERE ${pileConditions.review} ${decks ? "AND did IN (SELECT value FROM json_each(?2))" : ""}
     GROUP BY preset`,
    [endOfStudyDay(now), ...(decks ? [JSON.stringify(decks)] : [])],
  );
  const exams: number[] = [];
  for (const { preset, count } of dueByPreset) {
    const options = await DeckRepository.readDeckConfig(reader, preset);
    const days = options && daysUntilExam(options, now);
    if (days && count > cardsPerDay * (days - 1)) exams.push(days);
  }
  return exams.length > 0 ? Math.min(...exams) : undefined;
}
