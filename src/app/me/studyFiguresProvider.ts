/*
 * Reads the totals of cards, notes and study time from the database, and again after the
 * collection has changed.
 */
import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { loaded } from "../../core/state/loaded";

export interface StudyFigures {
  totalCards: number;
  totalNotes: number;
  studyHours: number;
}

const hourMs = 3_600_000;

/** What the learner has gathered so far. */
export const studyFiguresProvider = loaded(async (get): Promise<StudyFigures> => {
  get(collectionChangeCounter);
  const [row] = await get(appDatabaseProvider).runSelect<{
    cards: number;
    notes: number;
    time: number | null;
  }>(
    `SELECT (SELECT count(*) FROM cards) AS cards, (SELECT count(*) FROM notes) AS notes,
       (SELECT sum(time) FROM revlog) AS time`,
  );
  // An empty log has the sum null, which counts as 0. A sum of 5,400,000 ms becomes 1.5 hours.
  return { totalCards: row?.cards ?? 0, totalNotes: row?.notes ?? 0, studyHours: (row?.time ?? 0) / hourMs };
});
