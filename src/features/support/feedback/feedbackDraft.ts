import { AppLogger } from "../../../core/AppLogger";
import { accountUid } from "../../../core/net/accountUid";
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

interface StoredDraft extends Omit<FeedbackDraft, "images"> {
  /** The account that wrote it, or 0 for a guest. */
  uid: number;
  /** Whether its author has logged out since. */
  isHidden?: boolean;
}

const key = "feedback_draft";
const emptyDraft: StoredDraft = { type: "bug", content: "", contact: "", attachDeviceInfo: true, uid: 0 };

const storedDraft = storedSetting<StoredDraft>({
  read: (store) => ({ ...emptyDraft, ...readJson<StoredDraft>(store, key) }),
  write: (store, draft) => writeJson(store, key, draft),
});

const noPictures: readonly File[] = [];
const pictures = atom<readonly File[] | undefined>(undefined);

/** Whether the draft is another account's, with contact details that are not for this one. */
const isOfOther = atom((get) => {
  const { uid: author, isHidden } = get(storedDraft);
  const uid = get(accountUid);
  // Guests see it unless its author has logged out, or it would disappear when a login expires.
  return author !== 0 && author !== uid && (uid !== 0 || !!isHidden);
});

/** The draft of a ticket. It is stored until it is sent, so closing the page or the app loses nothing. */
export const feedbackDraftProvider = atom(
  (get): FeedbackDraft =>
    get(isOfOther)
      ? { ...emptyDraft, images: noPictures }
      : { ...get(storedDraft), images: get(pictures) ?? noPictures },
  (get, set, change: (draft: FeedbackDraft) => FeedbackDraft) => {
    const isReplaced = get(isOfOther);
    const before = get(feedbackDraftProvider);
    const { images, ...texts } = change(before);
    // A text that a guest begins is the guest's own, even if an account has sent one before.
    const author = isReplaced || (texts.content && !before.content) ? 0 : get(storedDraft).uid;
    set(storedDraft, { ...texts, uid: get(accountUid) || author, isHidden: false });
    if (images === before.images && !isReplaced) return;
    set(pictures, images);
    saveDraftFiles(key, images).catch((error) =>
      AppLogger.warning("[Feedback] The pictures of a draft could not be stored", error),
    );
  },
);

/** Call it at a logout: the next person on this phone may use the form without an account. */
export const hideFeedbackDraft = atom(null, (get, set) =>
  set(storedDraft, { ...get(storedDraft), isHidden: true }),
);

/** Loads the pictures of a draft from before the app was restarted. */
export const restoreDraftPictures = atom(null, async (get, set) => {
  if (get(pictures)) return;
  const stored = await readDraftFiles(key).catch(() => noPictures);
  set(pictures, (now) => now ?? stored);
});
