import type { AppDatabase, JobKey } from "../../../core/db/engine/AppDatabase";
import { databaseJob } from "../../../core/db/engine/DatabaseServer";
import type { CardId } from "../../../core/db/ids";
import { type DailyCardParts, readCardParts } from "../../cards/readCardParts";
import { type DaysStudy, type KeptBack, scheduleCards } from "../../schedule/scheduleCards";

export interface TodaysCards {
  /** With everything needed to show them. */
  readonly first: readonly DailyCardParts[];
  /** Their content can be loaded while the learner reads the first card. */
  readonly others: readonly CardId[];
}

type Study = Omit<DaysStudy, "random">;

const firstCount = 20;
const todaysCards: JobKey<Study, TodaysCards> = { name: "readTodaysCards" };
const keptBack: JobKey<Study, KeptBack> = { name: "readKeptBack" };

/** Reads the cards for a new session. The study page waits for this when it opens. */
export const readTodaysCards = (database: AppDatabase, study: Study): Promise<TodaysCards> =>
  database.runJob(todaysCards, study);

/** Counts the cards beyond the daily limits. They are only shown at the end of a session. */
export const readKeptBack = (database: AppDatabase, study: Study): Promise<KeptBack> =>
  database.runJob(keptBack, study);

/** Run in the database's worker, so that one message replaces a dozen. */
export const sessionJobs = {
  ...databaseJob(todaysCards, (study, { read }) =>
    read(async (connection) => {
      const { cardIds } = await scheduleCards(connection, { ...study, random: Math.random });
      const first = await readCardParts(connection, cardIds.slice(0, firstCount));
      return { first, others: cardIds.slice(firstCount) };
    }),
  ),
  ...databaseJob(keptBack, (study, { read }) =>
    read(async (connection) => {
      const { countKeptBack } = await scheduleCards(connection, { ...study, random: Math.random });
      return countKeptBack();
    }),
  ),
};
