import { appDatabaseProvider } from "../core/db/appDatabaseProvider";
import { atom } from "../core/state/atom";

/** The error if the collection could not be opened, otherwise `undefined`. */
export const collectionFailureProvider = atom<unknown>(undefined);

export const reopenCollection = atom(null, (get, set) =>
  get(appDatabaseProvider)
    .reopen()
    .then(
      () => set(collectionFailureProvider, undefined),
      (error) => set(collectionFailureProvider, error),
    ),
);
