import type { AppDatabase, JobKey } from "../../../core/db/engine/AppDatabase";
import { databaseJob } from "../../../core/db/engine/DatabaseServer";
import type { CardId } from "../../../core/db/ids";
import { type DailyCardParts, readCardParts } from "../../cards/readCardParts";
import { type DaysStudy, type ScheduledCardBatch, scheduleCards } from "../../schedule/scheduleCards";

export interface TodaysCards extends Omit<ScheduledCardBatch, "cardIds"> {
  /** With all that shows them. */
  readonly first: readonly DailyCardParts[];
  /** Their texts can come while the learner reads the first card. */
  readonly others: readonly CardId[];
}

type Study = Omit<DaysStudy, "random">;

const firstCount = 20;
const job: JobKey<Study, TodaysCards> = { name: "readTodaysCards" };

/** What a study page waits for when it opens. */
export const readTodaysCards = (database: AppDatabase, study: Study): Promise<TodaysCards> =>
  database.runJob(job, study);

/** Beside the database: one message there and back instead of a dozen. */
export const sessionJobs = databaseJob(job, (study, { read }) =>
  read(async (connection) => {
    const { cardIds, ...remaining } = await scheduleCards(connection, { ...study, random: Math.random });
    const first = await readCardParts(connection, cardIds.slice(0, firstCount));
    return { ...remaining, first, others: cardIds.slice(firstCount) };
  }),
);
