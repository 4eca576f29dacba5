import type * as v from "valibot";
import type { DeckId } from "../../../core/db/ids";
import { accountUid } from "../../../core/net/accountUid";
import type { generateCards } from "../../../core/net/contract/ai";
import { atom } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { storedJson } from "../../../core/state/storedJson";

/** Cards that the AI was asked for. */
export interface AskedDrafts {
  readonly request: Omit<v.InferInput<typeof generateCards.request>, "request_id" | "date">;
  readonly isMore: boolean;
  /** The pieces of a document that they are made of. */
  readonly chunkIds?: readonly number[];
  /** The deck that they are for, if there is one. */
  readonly deckId?: DeckId;
}

interface StoredAsk extends AskedDrafts {
  /** Who pays for them. */
  readonly uid: number;
  readonly at: number;
}

/** Later, what failed on the server would be made, and paid for, anew. */
const keptMs = 20 * 3_600_000;

const stored = storedJson<StoredAsk>("ai_asked_cards");

/** What this account has asked for and not received, also when the app was closed meanwhile. */
export const askedDraftsProvider = atom((get): AskedDrafts | undefined => {
  const asked = get(stored);
  if (!asked || asked.uid !== get(accountUid) || get(clockProvider).now() - asked.at > keptMs)
    return undefined;
  const { request, isMore, chunkIds, deckId } = asked;
  return { request, isMore, chunkIds, deckId };
});

export const rememberAsked = atom(null, (get, set, asked: AskedDrafts | undefined) =>
  set(stored, asked && { ...asked, uid: get(accountUid), at: get(clockProvider).now() }),
);
