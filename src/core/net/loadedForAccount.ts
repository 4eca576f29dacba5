import { atom } from "../state/atom";
import { atomFamily } from "../state/atomFamily";
import { type LoadedAtom, loaded } from "../state/loaded";
import { accountUid } from "./accountUid";

/** Like `loaded`, but separate for each account: the next one must not see its data while loading. */
export function loadedForAccount<Data>(load: Parameters<typeof loaded<Data>>[0]): LoadedAtom<Data> {
  const ofAccount = atomFamily((_uid: number) => loaded(load));
  return atom(
    (get) => get(ofAccount(get(accountUid))),
    (get, set) => set(ofAccount(get(accountUid))),
  );
}
