import { AppLogger } from "../../../core/AppLogger";
import type { FeedbackType } from "../../../core/net/contract/support";
import { atom } from "../../../core/state/atom";
import { readJson, writeJson } from "../../../core/state/storedJson";
import { storedSetting } from "../../../core/state/storedSetting";
import { readDraftFiles, saveDraftFiles } from "../../../platform/draftFiles";

export interface FeedbackDraft {
  type: FeedbackType;
  content: string;
  contact: string;
  images: readonly File[];
  attachDeviceInfo: boolean;
}

type WrittenDraft = Omit<FeedbackDraft, "images">;

const key = "feedback_draft";
const emptyDraft: WrittenDraft = { type: "bug", content: "", contact: "", attachDeviceInfo: true };

const written = storedSetting<WrittenDraft>({
  read: (store) => ({ ...emptyDraft, ...readJson<WrittenDraft>(store, key) }),
  write: (store, draft) => writeJson(store, key, draft),
});

const noPictures: readonly File[] = [];
const pictures = atom<readonly File[] | undefined>(undefined);

/** The draft of a ticket. It is stored until it is sent, so closing the page or the app loses nothing. */
export const feedbackDraftProvider = atom(
  (get): FeedbackDraft => ({ ...get(written), images: get(pictures) ?? noPictures }),
  (get, set, change: (draft: FeedbackDraft) => FeedbackDraft) => {
    const before = get(feedbackDraftProvider);
    const { images, ...texts } = change(before);
    set(written, texts);
    if (images === before.images) return;
    set(pictures, images);
    saveDraftFiles(key, images).catch((error) =>
      AppLogger.warning("[Feedback] The pictures of a draft could not be stored", error),
    );
  },
);

/** Loads the pictures of a draft from before the app was restarted. */
export const restoreDraftPictures = atom(null, async (get, set) => {
  if (get(pictures)) return;
  const kept = await readDraftFiles(key).catch(() => noPictures);
  set(pictures, (now) => now ?? kept);
});
