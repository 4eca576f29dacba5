import { usualVoice } from "../../core/net/contract/voices";
import { storedSetting } from "../../core/state/storedSetting";
import type { PreferenceStore } from "../../platform/PreferenceStore";

/** Which voices read aloud. `auto` tries the better one first, and then the other. */
export type TtsChannelMode = "auto" | "online" | "system";

const modeKey = "quorva_kit_tts_channel_mode";
const voiceKey = "quorva_kit_active_tts_vcn";

export function loadTtsChannelMode(store: PreferenceStore): TtsChannelMode {
  const mode = store.getString(modeKey);
  return mode === "online" || mode === "system" ? mode : "auto";
}

export const loadActiveTtsVoiceName = (store: PreferenceStore): string =>
  store.getString(voiceKey) ?? usualVoice;

/** Whether the learner has chosen a server voice. The default one counts as no choice. */
export const hasChosenTtsVoice = (store: PreferenceStore) => loadActiveTtsVoiceName(store) !== usualVoice;

export const ttsChannelModeProvider = storedSetting({
  read: loadTtsChannelMode,
  write: (store, mode: TtsChannelMode) => store.set(modeKey, mode),
});

export const activeTtsVoiceProvider = storedSetting({
  read: loadActiveTtsVoiceName,
  write: (store, voice: string) => store.set(voiceKey, voice),
});

const languageKey = "speech_language";

/** The last language with Latin letters that the learner has chosen for a text on a card. */
export const lastLatinLanguageProvider = storedSetting({
  read: (store) => store.getString(languageKey),
  write: (store, language: string) => store.set(languageKey, language),
});
