import { storedSetting } from "../../../core/state/storedSetting";

/** What the learner has typed, pasted or photographed for the next cards. It stays until cards of it are saved. */
const storedText = (key: string) =>
  storedSetting<string>({
    read: (store) => store.getString(key) ?? "",
    write: (store, text) => (text ? store.set(key, text) : store.remove(key)),
  });

/** What somebody says or brings later stands below. */
export const withParagraph = (text: string, more: string): string => (text ? `${text}\n${more}` : more);

export const typedTextProvider = storedText("ai_card_text");
export const photoTextProvider = storedText("ai_card_photo_text");
