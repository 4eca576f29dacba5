import { atom } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { storedSetting } from "../../core/state/storedSetting";
import { sha1 } from "../../core/text/sha1";

interface UnfinishedRequest {
  readonly id: string;
  /** Digest of what was asked. */
  readonly asked: string;
  readonly at: number;
}

/** The server keeps a finished answer for so long. */
const day = 86_400_000;

const key = "ai_unfinished_requests";

const unfinished = storedSetting<readonly UnfinishedRequest[]>({
  read: (store) => {
    try {
      return JSON.parse(store.getString(key) ?? "[]");
    } catch {
      return [];
    }
  },
  write: (store, requests) => store.set(key, JSON.stringify(requests)),
});

/**
 * The id under which something is asked. It is kept until the answer is there: whoever asks the same again after a lost
 * connection, or after the app was closed, gets what is paid for already.
 */
export const nameAiRequest = atom(null, async (get, set, asked: unknown): Promise<string> => {
  const digest = await sha1(new TextEncoder().encode(JSON.stringify(asked)));
  const now = get(clockProvider).now();
  const open = get(unfinished).filter(({ at }) => now - at < day);
  const before = open.find((request) => request.asked === digest);
  if (before) return before.id;
  const id = crypto.randomUUID();
  set(unfinished, [...open.slice(-9), { id, asked: digest, at: now }]);
  return id;
});

export const forgetAiRequest = atom(null, (get, set, id: string) =>
  set(
    unfinished,
    get(unfinished).filter((request) => request.id !== id),
  ),
);
