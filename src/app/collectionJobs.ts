import { repairCollectionJob } from "../core/db/device/repairCollection";
import type { DatabaseJob } from "../core/db/engine/DatabaseServer";
import { noteJobs } from "../core/db/notes/noteJobs";
import { notetypeJobs } from "../core/db/notetypes/notetypeJobs";
import { analysePackage, importPackage, releasePackage } from "../features/import/read/packageImport";
import { deckDueJobs } from "../features/schedule/deckDue";
import { reviewJobs } from "../features/schedule/submitReview";
import { statsJobs } from "../features/stats/statsJobs";
import { sessionJobs } from "../features/study/session/readTodaysCards";

type Jobs = Readonly<Record<string, DatabaseJob>>;

/** Loads the code of these jobs when the first of them runs, so that the collection opens sooner. */
function onDemand(keys: readonly { name: string }[], load: () => Promise<Jobs>): Jobs {
  let loading: Promise<Jobs> | undefined;
  const run =
    (name: string): DatabaseJob =>
    async (input, context) => {
      loading ??= load().catch((error) => {
        loading = undefined;
        throw error;
      });
      return (await loading)[name]!(input, context);
    };
  return Object.fromEntries(keys.map(({ name }) => [name, run(name)]));
}

/** The jobs of all features that run in the database worker. */
export const collectionJobs: Jobs = {
  ...sessionJobs,
  ...reviewJobs,
  ...deckDueJobs,
  ...statsJobs,
  ...noteJobs,
  ...notetypeJobs,
  ...repairCollectionJob,
  ...onDemand([analysePackage, importPackage, releasePackage], async () => {
    const { deviceImportJobs } = await import("../features/import/deviceImportJobs");
    return deviceImportJobs;
  }),
};
