import type * as v from "valibot";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import type { Endpoint } from "../../core/net/contract/endpoint";
import type { Patience } from "../../core/net/ServerAnswer";
import type { Getter, Setter } from "../../core/state/atom";
import { appClockProvider } from "../economy/AppClock";
import { economyDay } from "../economy/economyDay";
import { syncFromServer } from "../economy/syncFromServer";
import type { AiQuestion } from "./askAi";
import { underOneId } from "./awaitedRequests";

/** The whole result comes at once, when the model has written the last word. */
const patience: Patience = { answer: 120_000, piece: 30_000 };

/** In milliseconds. A connection that broke off sooner was none. */
const shortestConnection = 3000;
const tries = 3;

type Work = { request_id: string; date?: string; is_again?: boolean };
type WorkEndpoint = Endpoint<v.GenericSchema<Work>>;

interface WorkOptions<Made> extends Pick<AiQuestion, "errand" | "isAgain"> {
  /** Ends the work on the server too; nothing is paid for it. */
  readonly signal?: AbortSignal;
  /** Stores what was made. */
  readonly keep?: (made: Made) => Promise<void>;
}

/**
 * Has the AI make something that is of use only as a whole, and gives it back, or fails with an `ApiException`. What was
 * lost on the way is asked for again under the same name, also by the learner's next tap, and so is paid for once.
 */
export async function requestAiWork<Asked extends WorkEndpoint>(
  { get, set }: { get: Getter; set: Setter },
  asked: Asked,
  wanted: Omit<v.InferInput<Asked["request"]>, keyof Work>,
  { errand, signal, isAgain, keep }: WorkOptions<v.InferOutput<Asked["data"]>> = {},
): Promise<v.InferOutput<Asked["data"]>> {
  const client = get(apiClientProvider);
  const clock = get(appClockProvider);
  return underOneId({ get, set }, { asked: [asked.path, wanted], errand, signal }, async (named) => {
    for (let attempt = 1; ; attempt += 1) {
      const start = clock.now();
      try {
        const request = {
          ...wanted,
          request_id: named.id,
          date: economyDay(get),
          ...(isAgain && { is_again: true }),
        };
        const made = await client.call(asked, request, { signal, patience });
        void set(syncFromServer);
        await keep?.(made);
        return made;
      } catch (error) {
        if (attempt === tries || clock.now() - start <= shortestConnection) throw error;
        await named.retry(error);
      }
    }
  });
}
