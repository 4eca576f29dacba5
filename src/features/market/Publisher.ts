import type * as v from "valibot";
import type { marketPublisher } from "../../core/net/contract/market";
import { resolveServerUrl } from "../../core/net/serverPaths";
import { type CamelKeys, camelKeys } from "../../core/text/keyCase";

/** A creator of market decks. */
export interface Publisher extends Omit<CamelKeys<v.InferOutput<typeof marketPublisher>>, "id"> {
  readonly id: string;
}

export function readPublisher(answer: v.InferOutput<typeof marketPublisher>): Publisher {
  const publisher = camelKeys(answer);
  return {
    ...publisher,
    id: publisher.publisherId ?? String(publisher.id),
    avatarUrl: resolveServerUrl(publisher.avatarUrl),
  };
}
