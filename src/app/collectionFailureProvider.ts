import { atom } from "../core/state/atom";

/** Why the collection did not open; nothing as long as all is well. */
export const collectionFailureProvider = atom<unknown>(undefined);
