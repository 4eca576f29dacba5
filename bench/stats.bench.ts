import { provideDatabase } from "../src/core/db/appDatabaseProvider";
import { createContainer } from "../src/core/state/createContainer";
import { reload } from "../src/core/state/reload";
import { studyOverviewProvider } from "../src/features/stats/studyOverviewProvider";
import { studyStatsProvider } from "../src/features/stats/studyStatsProvider";
import { studyTotalsProvider } from "../src/features/stats/studyTotalsProvider";
import { type Bench, readAll } from "./bench";

/** Adds up all columns that the statistics need, in a single pass. */
const onePass = "SELECT count(*), sum(ease), sum(type), sum(time), sum(last_ivl), max(id) FROM revlog";

export const statsBenches: readonly Bench[] = [
  {
    name: "stats: the first chart, after 1,000,000 reviews",
    app: (database) => reload(createContainer([provideDatabase(database)]), [studyOverviewProvider]),
    floor: (connection) => readAll(connection, onePass),
  },
  {
    name: "stats: all figures, after 1,000,000 reviews",
    app: (database) =>
      reload(createContainer([provideDatabase(database)]), [
        studyOverviewProvider,
        studyStatsProvider,
        studyTotalsProvider,
      ]),
    floor: (connection) => readAll(connection, onePass),
  },
];
