import { atom } from "../../../core/state/atom";
import { storedSetting } from "../../../core/state/storedSetting";

export type SourceMode = "text" | "photo" | "document";

/** The page opens in the mode that was used last. */
export const sourceModeProvider = atom<SourceMode>("text");

/** Text for the next cards. It stays on the device until its cards are saved. */
const storedText = (key: string) =>
  storedSetting<string>({
    read: (store) => store.getString(key) ?? "",
    write: (store, text) => (text ? store.set(key, text) : store.remove(key)),
  });

export const withParagraph = (text: string, more: string): string => (text ? `${text}\n${more}` : more);

const typedText = storedText("ai_card_text");
export const photoTextProvider = storedText("ai_card_photo_text");

const leftOutKey = "ai_card_text_left_out";

/** Whether documents are used without the typed text: the learner wants it so, or it already has cards. */
export const isTextLeftOutProvider = storedSetting<boolean>({
  read: (store) => store.getBoolean(leftOutKey) ?? false,
  write: (store, isLeftOut) => (isLeftOut ? store.set(leftOutKey, true) : store.remove(leftOutKey)),
});

export const typedTextProvider = atom(
  (get) => get(typedText),
  (_get, set, text: string) => {
    set(typedText, text);
    // A new text is included again.
    if (!text.trim()) set(isTextLeftOutProvider, false);
  },
);
