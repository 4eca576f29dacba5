import { appDatabaseProvider } from "../core/db/appDatabaseProvider";
import { atom } from "../core/state/atom";

/** Why the collection did not open; nothing as long as all is well. */
export const collectionFailureProvider = atom<unknown>(undefined);

export const reopenCollection = atom(null, (get, set) =>
  get(appDatabaseProvider)
    .reopen()
    .then(
      () => set(collectionFailureProvider, undefined),
      (error) => set(collectionFailureProvider, error),
    ),
);
