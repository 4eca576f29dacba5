import { mendCollectionJob } from "../core/db/device/mendCollection";
import type { DatabaseJob } from "../core/db/engine/DatabaseServer";
import { noteJobs } from "../core/db/notes/noteJobs";
import { notetypeJobs } from "../core/db/notetypes/notetypeJobs";
import { analysePackage, importPackage, releasePackage } from "../features/import/read/packageImport";
import { deckDueJobs } from "../features/schedule/deckDue";
import { reviewJobs } from "../features/schedule/submitReview";
import { statsJobs } from "../features/stats/statsJobs";
import { sessionJobs } from "../features/study/session/readTodaysCards";

type Jobs = Readonly<Record<string, DatabaseJob>>;

/** Jobs whose code is fetched when the first of them runs: the collection opens sooner without it. */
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

/** The work of the features that runs beside the collection, on this device. */
export const collectionJobs: Jobs = {
  ...sessionJobs,
  ...reviewJobs,
  ...deckDueJobs,
  ...statsJobs,
  ...noteJobs,
  ...notetypeJobs,
  ...mendCollectionJob,
  ...onDemand([analysePackage, importPackage, releasePackage], async () => {
    const { deviceImportJobs } = await import("../features/import/deviceImportJobs");
    return deviceImportJobs;
  }),
};
