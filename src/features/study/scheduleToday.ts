import type { CollectionReader } from "../../core/db/AppDatabase";
import { deckIdsWithDescendants } from "../../core/db/DeckRepository";
import type { DeckId } from "../../core/db/ids";
import { answeredToday, readLimitedDeck, remainingToday } from "./due";
import type { StudyLimits } from "./StudyLimits";
import { type ExtendedStudyConfig, type ScheduledCardBatch, scheduleCards } from "./scheduleCards";

export interface DaysStudy {
  /** Studied with the decks below it; none for all decks. */
  readonly deckId?: DeckId;
  readonly extended?: ExtendedStudyConfig;
  readonly limits: StudyLimits;
  readonly now: number;
  readonly random: () => number;
}

/** The cards that a session which starts now brings: what the limits and the day's answers leave. */
export async function scheduleToday(
  reader: CollectionReader,
  { deckId, limits, ...study }: DaysStudy,
): Promise<ScheduledCardBatch> {
  const [deckIds, deck] = await Promise.all([
    deckId === undefined ? readDeckIds(reader) : deckIdsWithDescendants(reader, deckId),
    deckId === undefined ? undefined : readLimitedDeck(reader, deckId),
  ]);
  const left = remainingToday(await answeredToday(reader, study.now, deckIds), limits, deck);
  return scheduleCards(reader, { ...study, deckIds, newLimit: left.new, reviewLimit: left.review });
}

async function readDeckIds(reader: CollectionReader): Promise<DeckId[]> {
  return (await reader.runSelect<{ id: DeckId }>("SELECT id FROM decks")).map((deck) => deck.id);
}
