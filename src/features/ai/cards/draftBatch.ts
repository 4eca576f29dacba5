import type { DeckId } from "../../../core/db/ids";
import { atom } from "../../../core/state/atom";
import { readJson, writeJson } from "../../../core/state/storedJson";
import { storedSetting } from "../../../core/state/storedSetting";
import type { AiCardDraft } from "./AiCardDraft";

/** The drafts that the learner has neither saved nor deleted. */
export interface DraftBatch {
  readonly drafts: readonly AiCardDraft[];
  /** The text of the latest drafts, from which more can be made. */
  readonly source: string;
  /** The topics of the cards from that text that are already saved. New ones must not repeat them. */
  readonly saved: readonly string[];
  /** The deck that the drafts were made for, or that the learner has picked for them. */
  readonly deckId?: DeckId;
}

const key = "ai_card_drafts";
const empty: DraftBatch = { drafts: [], source: "", saved: [] };

/** Stored on the device: drafts cost gems, and phones may close the app at any time. */
export const draftBatchProvider = storedSetting<DraftBatch>({
  read: (store) => ({ ...empty, ...readJson<DraftBatch>(store, key) }),
  write: (store, batch) => writeJson(store, key, batch.drafts.length > 0 ? batch : undefined),
});

/** Changes the current list, so that drafts added meanwhile are kept. */
export const changeDrafts = atom(
  null,
  (get, set, change: (drafts: readonly AiCardDraft[]) => readonly AiCardDraft[]) => {
    const batch = get(draftBatchProvider);
    set(draftBatchProvider, { ...batch, drafts: change(batch.drafts) });
  },
);
