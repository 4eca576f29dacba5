import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { loaded } from "../../core/state/loaded";
import { presentTimeProvider } from "../../core/state/todayProvider";
import { loadDeckDue } from "./deckDue";
import { StudyLimitsNotifier } from "./StudyLimits";

/** What there is to study in each deck, by full name. */
export const deckDueProvider = loaded((get) => {
  get(collectionChangeCounter);
  return loadDeckDue(get(appDatabaseProvider), {
    limits: get(StudyLimitsNotifier),
    now: get(presentTimeProvider),
  });
});
