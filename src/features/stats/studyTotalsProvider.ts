import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { loaded } from "../../core/state/loaded";
import { sumReviews } from "./statsJobs";

export const studyTotalsProvider = loaded((get, signal) => {
  get(collectionChangeCounter);
  return get(appDatabaseProvider).runJob(sumReviews, undefined, { signal });
});
