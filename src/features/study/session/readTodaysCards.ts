import type { AppDatabase, JobKey } from "../../../core/db/engine/AppDatabase";
import { databaseJob } from "../../../core/db/engine/DatabaseServer";
import type { CardId } from "../../../core/db/ids";
import { type DailyCardParts, readCardParts } from "../../cards/readCardParts";
import { type DaysStudy, type KeptBack, scheduleCards } from "../../schedule/scheduleCards";

export interface TodaysCards {
  /** With all that shows them. */
  readonly first: readonly DailyCardParts[];
  /** Their texts can come while the learner reads the first card. */
  readonly others: readonly CardId[];
}

type Study = Omit<DaysStudy, "random">;

const firstCount = 20;
const todaysCards: JobKey<Study, TodaysCards> = { name: "readTodaysCards" };
const keptBack: JobKey<Study, KeptBack> = { name: "readKeptBack" };

/** What a study page waits for when it opens. */
export const readTodaysCards = (database: AppDatabase, study: Study): Promise<TodaysCards> =>
  database.runJob(todaysCards, study);

/** What the day's limits keep back of the same study: only its end speaks of that. */
export const readKeptBack = (database: AppDatabase, study: Study): Promise<KeptBack> =>
  database.runJob(keptBack, study);

/** Beside the database: one message there and back instead of a dozen. */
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
