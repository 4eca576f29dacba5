import { sha1 } from "@noble/hashes/legacy.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import { ApiException, isLostConnection } from "../../core/net/ApiException";
import { accountUid } from "../../core/net/accountUid";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { aiCodes, answersKeptMs, cancelAi } from "../../core/net/contract/ai";
import { economyCodes } from "../../core/net/contract/economy";
import { apiCodes } from "../../core/net/contract/endpoint";
import { atom, type Getter, type Setter } from "../../core/state/atom";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { storedJson } from "../../core/state/storedJson";

/** What is to become of an answer for which nobody waits any more. Whoever knows the kind knows the rest of it. */
export interface Errand {
  readonly for: "note" | "cards";
}

interface AwaitedRequest {
  /** The server keeps the answer under it. */
  readonly id: string;
  /** Who pays for it. */
  readonly uid: number;
  /** Digest of what was asked. */
  readonly asked: string;
  readonly at: number;
  /** Without one, the answer waits until somebody asks for the same again. */
  readonly errand?: Errand;
}

const mostAwaited = 30;

const stored = storedJson<readonly AwaitedRequest[]>("ai_awaited_requests");

/**
 * What an AI was asked for and this phone does not have. A request stands here before it leaves, and until its answer is stored
 * or the server has said that there is none. Whoever asks for the same meanwhile gets what is paid for already.
 */
const requests = atom(
  (get) => {
    const oldest = get(clockProvider).now() - answersKeptMs;
    return (get(stored) ?? []).filter(({ at }) => at > oldest);
  },
  (_get, set, next: readonly AwaitedRequest[]) => set(stored, next.slice(-mostAwaited)),
);

const ownRequests = atom((get) => {
  const own = get(accountUid);
  return get(requests).filter(({ uid }) => uid === own);
});

/** Of what this account has asked for and does not have, the oldest first. */
export const errandsProvider = atom((get) => get(ownRequests).flatMap(({ errand }) => errand ?? []));

/** For those that a newer answer has settled. */
export const dropErrands = atom(null, (get, set, isSettled: (errand: Errand) => boolean) => {
  const settled = get(ownRequests).filter(({ errand }) => errand && isSettled(errand));
  set(
    requests,
    get(requests).filter((request) => !settled.includes(request)),
  );
});

const askingCount = atom(0);

/** Something is on its way. The server works on one thing at a time for each account. */
export const isAskingAiProvider = atom((get) => get(askingCount) > 0);

const refusals: readonly number[] = [...Object.values(aiCodes), economyCodes.tooFewGems, apiCodes.tooLarge];

/** Whether the server has said that there is no answer. What a lost connection or a proxy says leaves that open. */
const isRefused = (error: unknown) => error instanceof ApiException && refusals.includes(error.code);

/** By which it is known whether the same is asked again. */
const digestOf = (asked: unknown): string => bytesToHex(sha1(utf8ToBytes(JSON.stringify(asked))));

interface NamedRequest {
  readonly id: string;
  /** Before asking once more: fails again, unless nobody has answered and the same account still waits. */
  retry(error: unknown, pauseMs?: number): Promise<void>;
  /** Once it was cancelled: whether it is paid for all the same, since it was there already or a good part had been read. */
  isPaid?: Promise<boolean | undefined>;
}

interface Asking {
  readonly asked: unknown;
  readonly errand?: Errand;
  /** Ends the work on the server too. */
  readonly signal?: AbortSignal;
}

/** Asks for something under the id that it has on the list. `ask` ends when the answer is stored. */
export async function underOneId<Answer>(
  { get, set }: { get: Getter; set: Setter },
  { asked, errand, signal }: Asking,
  ask: (request: NamedRequest) => Promise<Answer>,
): Promise<Answer> {
  const uid = get(accountUid);
  const digest = digestOf(asked);
  const id = get(ownRequests).find((request) => request.asked === digest)?.id ?? crypto.randomUUID();
  const others = () => get(requests).filter((request) => request.id !== id);
  set(requests, [...others(), { id, uid, asked: digest, at: get(clockProvider).now(), errand }]);
  const named: NamedRequest = {
    id,
    retry: async (error, pauseMs = 0) => {
      if (!isLostConnection(error) || signal?.aborted) throw error;
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
      if (get(accountUid) !== uid) throw error;
    },
  };
  const cancel = () => {
    const options = { isBackground: true, patience: { answer: 3000, piece: 3000 } };
    named.isPaid = get(apiClientProvider)
      .call(cancelAi, { request_id: id }, options)
      .then(
        (ended) => ended?.is_paid ?? false,
        () => undefined,
      );
  };
  signal?.addEventListener("abort", cancel);
  set(askingCount, get(askingCount) + 1);
  try {
    // Were the server the only one to know the id, a killed app would lose what is paid for.
    await get(preferenceStoreProvider).saved();
    const answer = await ask(named);
    set(requests, others());
    return answer;
  } catch (error) {
    if (isRefused(error) || (await named.isPaid) === false) set(requests, others());
    throw error;
  } finally {
    signal?.removeEventListener("abort", cancel);
    set(askingCount, get(askingCount) - 1);
  }
}
