import { storedSetting } from "../../../core/state/storedSetting";

/** What the learner has typed, pasted or photographed for the next cards. It stays until cards of it are saved. */
const storedText = (key: string) =>
  storedSetting<string>({
    read: (store) => store.getString(key) ?? "",
    write: (store, text) => (text ? store.set(key, text) : store.remove(key)),
  });

export const typedTextProvider = storedText("ai_card_text");
export const photoTextProvider = storedText("ai_card_photo_text");
