import { atom } from "../../../core/state/atom";
import { storedSetting } from "../../../core/state/storedSetting";

export type SourceMode = "text" | "photo" | "document";

/** The page opens where it was left. */
export const sourceModeProvider = atom<SourceMode>("text");

/** What the learner has typed, pasted or photographed for the next cards. It stays until cards of it are saved. */
const storedText = (key: string) =>
  storedSetting<string>({
    read: (store) => store.getString(key) ?? "",
    write: (store, text) => (text ? store.set(key, text) : store.remove(key)),
  });

/** What somebody says or brings later stands below. */
export const withParagraph = (text: string, more: string): string => (text ? `${text}\n${more}` : more);

const typedText = storedText("ai_card_text");
export const photoTextProvider = storedText("ai_card_photo_text");

const leftOutKey = "ai_card_text_left_out";

/** Whether a document is learnt from without the typed text: the learner wants it so, or there are cards of that text. */
export const isTextLeftOutProvider = storedSetting<boolean>({
  read: (store) => store.getBoolean(leftOutKey) ?? false,
  write: (store, isLeftOut) => (isLeftOut ? store.set(leftOutKey, true) : store.remove(leftOutKey)),
});

export const typedTextProvider = atom(
  (get) => get(typedText),
  (_get, set, text: string) => {
    set(typedText, text);
    // What comes next is another text.
    if (!text.trim()) set(isTextLeftOutProvider, false);
  },
);
