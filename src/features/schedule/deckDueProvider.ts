import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { loaded } from "../../core/state/loaded";
import { presentTimeProvider } from "../../core/state/todayProvider";
import { readDeckDue } from "./deckDue";
import { StudyLimitsNotifier } from "./StudyLimits";

/** The card counts of each deck, by full name. */
export const deckDueProvider = loaded((get) => {
  get(collectionChangeCounter);
  return readDeckDue(get(appDatabaseProvider), {
    limits: get(StudyLimitsNotifier),
    now: get(presentTimeProvider),
  });
});
