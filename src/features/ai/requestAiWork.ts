import type * as v from "valibot";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import type { Endpoint } from "../../core/net/contract/endpoint";
import type { Timeouts } from "../../core/net/ServerResponse";
import type { Getter, Setter } from "../../core/state/atom";
import { appClockProvider } from "../economy/AppClock";
import { economyDay } from "../economy/economyDay";
import { syncFromServer } from "../economy/syncFromServer";
import type { AiQuestion } from "./askAi";
import { withIdempotencyKey } from "./pendingRequests";

/** The result arrives all at once, when the model has finished. */
const timeouts: Timeouts = { response: 120_000, chunk: 30_000 };

/** If a connection breaks off sooner, there is no network, and a retry would fail as well. */
const minConnectionMs = 3000;
const maxAttempts = 3;

type Work = { request_id: string; date?: string; is_again?: boolean };
type WorkEndpoint = Endpoint<v.GenericSchema<Work>>;

interface WorkOptions<Result> extends Pick<AiQuestion, "target" | "isAgain"> {
  /**
   * Recognizes a retry, which gets the result of the earlier request. Set it if `content` may differ then.
   * Defaults to `content`.
   */
  readonly identity?: unknown;
  /** Also cancels the request on the server, which makes it free. A result already charged is returned. */
  readonly signal?: AbortSignal;
  /** Stores the result. */
  readonly keep?: (result: Result) => Promise<void>;
}

/**
 * Requests something from the AI that is only useful as a whole, such as cards. Returns it or throws an
 * `ApiException`. Retries use the same idempotency key, also when the learner taps again, so the work is
 * charged once.
 */
export async function requestAiWork<Route extends WorkEndpoint>(
  { get, set }: { get: Getter; set: Setter },
  endpoint: Route,
  content: Omit<v.InferInput<Route["request"]>, keyof Work>,
  { target, signal, isAgain, identity = content, keep }: WorkOptions<v.InferOutput<Route["data"]>> = {},
): Promise<v.InferOutput<Route["data"]>> {
  const client = get(apiClientProvider);
  const clock = get(appClockProvider);
  return withIdempotencyKey(
    { get, set },
    { content: [endpoint.path, identity], target, signal },
    async (request) => {
      let isCancelledLate = false;
      for (let attempt = 1; ; attempt += 1) {
        const start = clock.now();
        try {
          const body = {
            ...content,
            request_id: request.id,
            date: economyDay(get),
            ...((isAgain || isCancelledLate) && { is_again: true }),
          };
          const result = await client.call(endpoint, body, {
            signal: isCancelledLate ? undefined : signal,
            timeouts,
          });
          void set(syncFromServer);
          await keep?.(result);
          return result;
        } catch (error) {
          // The work was finished before the learner cancelled it, so they pay for it, and get the result.
          if (!isCancelledLate && signal?.aborted && (await request.isPaid)) {
            isCancelledLate = true;
            continue;
          }
          if (attempt === maxAttempts || clock.now() - start <= minConnectionMs) throw error;
          await request.retry(error);
        }
      }
    },
  );
}
