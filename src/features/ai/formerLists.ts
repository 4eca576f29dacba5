import { generateCards } from "../../core/net/contract/ai";
import { readJson } from "../../core/state/storedJson";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import type { AwaitedRequest } from "./awaitedRequests";
import { digestOf } from "./digestOf";

const keys = { ids: "ai_unfinished_requests", notes: "ai_unanswered", cards: "ai_asked_cards" };

interface Stored {
  readonly uid: number;
  readonly at: number;
}
type OfNote = Stored & { readonly messages: unknown };
type OfCards = Stored & { readonly request: unknown };

/**
 * There were three lists before: one of ids, and two of what was to become of the answers. A phone may be brought up to date
 * while an answer is on its way, and more than once where the version before came back for a while.
 */
export function readFormerLists(store: PreferenceStore): readonly AwaitedRequest[] {
  const list = <Entry>(key: string) =>
    [readJson<Entry | readonly Entry[]>(store, key) ?? []].flat() as Entry[];
  const errands = [
    ...list<OfNote>(keys.notes).map(({ uid, at, ...asked }) => ({
      uid,
      asked: digestOf(asked.messages),
      errand: { for: "note" as const, ...asked },
    })),
    ...list<OfCards>(keys.cards).map(({ uid, at, ...asked }) => ({
      uid,
      asked: digestOf([generateCards.path, asked.request]),
      errand: { for: "cards" as const, ...asked },
    })),
  ];
  return list<Omit<AwaitedRequest, "uid" | "errand">>(keys.ids).map((request) => ({
    ...request,
    ...errands.find(({ asked }) => asked === request.asked),
  }));
}

export function forgetFormerLists(store: PreferenceStore) {
  for (const key of Object.values(keys)) if (store.getString(key) !== undefined) store.remove(key);
}
