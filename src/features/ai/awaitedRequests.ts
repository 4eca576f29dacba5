import { accountUid } from "../../core/net/accountUid";
import { answersKeptMs } from "../../core/net/contract/ai";
import { atom } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { storedJson } from "../../core/state/storedJson";

type Stored<Asked> = Asked & {
  /** Who pays for it. */
  readonly uid: number;
  readonly at: number;
};

const mostAwaited = 10;

/**
 * What this account has asked an AI for and not received: the app was closed, or the connection lost. It is remembered
 * for as long as the server keeps an answer. Whoever fetches one says `isAgain`, so that nothing begins, and is paid for,
 * a second time. Of those with the same `place`, the newest counts.
 */
export function awaitedRequests<Asked extends object>(key: string, place: (asked: Asked) => string) {
  // There was only one of some before.
  const stored = storedJson<readonly Stored<Asked>[] | Stored<Asked>>(key);
  const all = atom((get) => [get(stored) ?? []].flat() as Stored<Asked>[]);
  const awaited = atom((get): readonly Asked[] => {
    const uid = get(accountUid);
    const oldest = get(clockProvider).now() - answersKeptMs;
    return get(all).filter((asked) => asked.uid === uid && asked.at > oldest);
  });
  const setAwaited = atom(null, (get, set, asked: Asked, isAwaited: boolean) => {
    const uid = get(accountUid);
    const others = get(all).filter((other) => other.uid !== uid || place(other) !== place(asked));
    const added = { ...asked, uid, at: get(clockProvider).now() };
    set(stored, isAwaited ? [...others.slice(1 - mostAwaited), added] : others);
  });
  return { awaited, setAwaited };
}
