import type { DeckId } from "../../../core/db/ids";
import { atom } from "../../../core/state/atom";
import { readJson, writeJson } from "../../../core/state/storedJson";
import { storedSetting } from "../../../core/state/storedSetting";
import type { AiCardDraft } from "./AiCardDraft";

/** What AI has drafted and nobody has saved or thrown away. */
export interface DraftBatch {
  readonly drafts: readonly AiCardDraft[];
  /** The text that the last of them were made of: more can be made of it. */
  readonly source: string;
  /** What cards of that text ask that were saved already, in a few words each. */
  readonly saved: readonly string[];
  /** The deck for which they were made, or that the learner has chosen for them. */
  readonly deckId?: DeckId;
}

const key = "ai_card_drafts";
const empty: DraftBatch = { drafts: [], source: "", saved: [] };

/** It lies on the device: it has cost gems, and phones close apps as they please. */
export const draftBatchProvider = storedSetting<DraftBatch>({
  read: (store) => ({ ...empty, ...readJson<DraftBatch>(store, key) }),
  write: (store, batch) => writeJson(store, key, batch.drafts.length > 0 ? batch : undefined),
});

/** Changes the list; what is added to it meanwhile stays. */
export const changeDrafts = atom(
  null,
  (get, set, change: (drafts: readonly AiCardDraft[]) => readonly AiCardDraft[]) => {
    const batch = get(draftBatchProvider);
    set(draftBatchProvider, { ...batch, drafts: change(batch.drafts) });
  },
);
