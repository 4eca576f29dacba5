import { apiClientProvider } from "../../core/net/apiClientProvider";
import { answersKeptMs, cancelAi } from "../../core/net/contract/ai";
import { atom, type Getter, type Setter } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { storedJson } from "../../core/state/storedJson";
import { sha1 } from "../../core/text/sha1";

interface UnfinishedRequest {
  readonly id: string;
  /** Digest of what was asked. */
  readonly asked: string;
  readonly at: number;
}

const unfinished = storedJson<readonly UnfinishedRequest[]>("ai_unfinished_requests");

const nameAiRequest = atom(null, async (get, set, asked: unknown): Promise<string> => {
  const digest = await sha1(new TextEncoder().encode(JSON.stringify(asked)));
  const now = get(clockProvider).now();
  const open = (get(unfinished) ?? []).filter(({ at }) => now - at < answersKeptMs);
  const before = open.find((request) => request.asked === digest);
  if (before) return before.id;
  const id = crypto.randomUUID();
  set(unfinished, [...open.slice(-9), { id, asked: digest, at: now }]);
  return id;
});

const forgetAiRequest = atom(null, (get, set, id: string) =>
  set(
    unfinished,
    get(unfinished)?.filter((request) => request.id !== id),
  ),
);

const askingCount = atom(0);

/** Something is on its way. The server works on one thing at a time for each account. */
export const isAskingAiProvider = atom((get) => get(askingCount) > 0);

interface NamedRequest {
  readonly id: string;
  /** Set it where the answer may still be fetched. */
  isUnfinished: boolean;
  /** Once it was cancelled: whether it is paid for all the same, since it was there already or a good part had been read. */
  isPaid?: Promise<boolean>;
}

/**
 * Asks for something under an id that is kept until the answer is there: whoever asks the same again after a lost
 * connection, or after the app was closed, gets what is paid for already. `signal` ends the work on the server too.
 */
export async function underOneId<Answer>(
  { get, set }: { get: Getter; set: Setter },
  { asked, signal }: { asked: unknown; signal?: AbortSignal },
  ask: (request: NamedRequest) => Promise<Answer>,
): Promise<Answer> {
  const request: NamedRequest = { id: await set(nameAiRequest, asked), isUnfinished: false };
  const cancel = () => {
    const options = { isBackground: true, patience: { answer: 3000, piece: 3000 } };
    request.isPaid = get(apiClientProvider)
      .call(cancelAi, { request_id: request.id }, options)
      .then(
        (ended) => ended?.is_paid ?? false,
        () => undefined,
      )
      .then((isPaid) => {
        // Without an answer, the server may have gone on. Whoever asks the same again gets what is paid for.
        request.isUnfinished = isPaid !== false;
        return isPaid === true;
      });
  };
  signal?.addEventListener("abort", cancel);
  set(askingCount, get(askingCount) + 1);
  try {
    return await ask(request);
  } finally {
    signal?.removeEventListener("abort", cancel);
    await request.isPaid;
    set(askingCount, get(askingCount) - 1);
    if (!request.isUnfinished) set(forgetAiRequest, request.id);
  }
}
