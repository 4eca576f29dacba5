import { usualVoice } from "../../core/net/contract/voices";
import { storedSetting } from "../../core/state/storedSetting";
import type { PreferenceStore } from "../../platform/PreferenceStore";

/** Who reads aloud. `auto`: the better voice first, and the other one where that cannot be had. */
export type TtsChannelMode = "auto" | "online" | "system";

const modeKey = "quorva_kit_tts_channel_mode";
const voiceKey = "quorva_kit_active_tts_vcn";

export function loadTtsChannelMode(store: PreferenceStore): TtsChannelMode {
  const mode = store.getString(modeKey);
  return mode === "online" || mode === "system" ? mode : "auto";
}

export const loadActiveTtsVoiceName = (store: PreferenceStore): string =>
  store.getString(voiceKey) ?? usualVoice;

/** Until then, the usual one is nobody's wish. */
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

/** In which the learner last had a card say something, of those that share the Latin letters. */
export const lastLatinLanguageProvider = storedSetting({
  read: (store) => store.getString(languageKey),
  write: (store, language: string) => store.set(languageKey, language),
});
