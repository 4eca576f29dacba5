import { sha1 } from "@noble/hashes/legacy.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import { ApiException, isLostConnection } from "../../core/net/ApiException";
import { accountUid } from "../../core/net/accountUid";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { aiCodes, answerRetentionMs, cancelAi } from "../../core/net/contract/ai";
import { economyCodes } from "../../core/net/contract/economy";
import { apiCodes } from "../../core/net/contract/endpoint";
import { atom, type Getter, type Setter } from "../../core/state/atom";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { storedJson } from "../../core/state/storedJson";

/** Where an answer goes if the app was closed before it arrived. Each kind adds members of its own. */
export interface AnswerTarget {
  readonly for: "note" | "cards" | `design ${string}`;
}

interface PendingRequest {
  /** The idempotency key, under which the server keeps the answer. */
  readonly id: string;
  /** The account that pays. */
  readonly uid: number;
  /** Digest of the request's content. */
  readonly asked: string;
  readonly at: number;
  /** If `undefined`, the answer is only fetched when the learner asks the same again. */
  readonly errand?: AnswerTarget;
}

const maxPending = 30;

const stored = storedJson<readonly PendingRequest[]>("ai_awaited_requests");

/**
 * Requests to the AI whose answers are not stored yet. A request is added before it is sent, and removed once
 * its answer is stored or the server has refused it. Asking the same again meanwhile reuses its id, so it is
 * charged only once.
 */
const requests = atom(
  (get) => {
    const oldest = get(clockProvider).now() - answerRetentionMs;
    return (get(stored) ?? []).filter(({ at }) => at > oldest);
  },
  (_get, set, next: readonly PendingRequest[]) => set(stored, next.slice(-maxPending)),
);

const ownRequests = atom((get) => {
  const currentUid = get(accountUid);
  return get(requests).filter(({ uid }) => uid === currentUid);
});

/** Where this account's pending answers go, the oldest first. */
export const pendingTargetsProvider = atom((get) =>
  get(ownRequests).flatMap(({ errand: target }) => target ?? []),
);

/**
 * Removes pending requests that a newer answer has replaced, also those of other accounts: cards and answers
 * belong to the phone, so an old answer would replace the newer one when its account logs in again.
 */
export const dropPendingTargets = atom(null, (get, set, isOutdated: (target: AnswerTarget) => boolean) =>
  set(
    requests,
    get(requests).filter(({ errand: target }) => !target || !isOutdated(target)),
  ),
);

const runningCount = atom(0);

/** Whether a request is in progress. For each account, the server handles one paid and one free one at a time. */
export const isAskingAiProvider = atom((get) => get(runningCount) > 0);

const refusals: readonly number[] = [...Object.values(aiCodes), economyCodes.tooFewGems, apiCodes.tooLarge];

/** Whether the server has refused the request. After a lost connection, it may still succeed. */
const isRefused = (error: unknown) => error instanceof ApiException && refusals.includes(error.code);

/** Recognizes a request that was sent before, so that its answer is not paid for twice. */
const digestOf = (content: unknown): string => bytesToHex(sha1(utf8ToBytes(JSON.stringify(content))));

interface KeyedRequest {
  readonly id: string;
  /**
   * Waits before a retry. Throws `error` instead if a retry is pointless: the server has answered, the
   * request was cancelled, or another account has signed in.
   */
  retry(error: unknown, pauseMs?: number): Promise<void>;
  /**
   * Set by cancelling: whether the request is charged nevertheless, because the answer was complete or a good
   * part of it had been read. `undefined` if the server did not respond, or does not know the request yet.
   */
  isPaid?: Promise<boolean | undefined>;
}

interface IdempotentRequest {
  readonly content: unknown;
  readonly target?: AnswerTarget;
  /** Also cancels the request on the server. */
  readonly signal?: AbortSignal;
}

/**
 * Sends a request with an idempotency key. A pending request with the same content keeps its key. `ask` must
 * not resolve before the answer is stored.
 */
export async function withIdempotencyKey<Answer>(
  { get, set }: { get: Getter; set: Setter },
  { content, target, signal }: IdempotentRequest,
  ask: (request: KeyedRequest) => Promise<Answer>,
): Promise<Answer> {
  const uid = get(accountUid);
  const digest = digestOf(content);
  const id = get(ownRequests).find((request) => request.asked === digest)?.id ?? crypto.randomUUID();
  const others = () => get(requests).filter((other) => other.id !== id);
  set(requests, [...others(), { id, uid, asked: digest, at: get(clockProvider).now(), errand: target }]);
  const request: KeyedRequest = {
    id,
    retry: async (error, pauseMs = 0) => {
      if (!isLostConnection(error) || signal?.aborted) throw error;
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
      if (get(accountUid) !== uid) throw error;
    },
  };
  const cancel = () => {
    // The server finds no such request of another account. The answer, which is paid for, would be lost.
    if (get(accountUid) !== uid) return;
    const options = { isBackground: true, timeouts: { response: 3000, chunk: 3000 } };
    request.isPaid = get(apiClientProvider)
      .call(cancelAi, { request_id: id }, options)
      .then(
        (ended) => ended?.is_paid,
        () => undefined,
      );
  };
  signal?.addEventListener("abort", cancel);
  set(runningCount, get(runningCount) + 1);
  try {
    // Saves the id before the request leaves, or a killed app would lose an answer that is paid for.
    await get(preferenceStoreProvider).saved();
    const answer = await ask(request);
    set(requests, others());
    return answer;
  } catch (error) {
    if (isRefused(error) || (await request.isPaid) === false) set(requests, others());
    throw error;
  } finally {
    signal?.removeEventListener("abort", cancel);
    set(runningCount, get(runningCount) - 1);
  }
}
