import type { FeedbackType } from "../../../core/net/contract/support";
import { atom } from "../../../core/state/atom";

export interface FeedbackDraft {
  type: FeedbackType;
  content: string;
  contact: string;
  images: readonly File[];
  attachDeviceInfo: boolean;
}

/** Stays when the learner leaves the page, to look something up perhaps, until it is sent. */
export const feedbackDraftProvider = atom<FeedbackDraft>({
  type: "bug",
  content: "",
  contact: "",
  images: [],
  attachDeviceInfo: true,
});
