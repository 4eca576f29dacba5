import { atom } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { storedSetting } from "../../../core/state/storedSetting";
import type { Language } from "../../../core/text/Text";
import type { PreferenceStore } from "../../../platform/PreferenceStore";

const readSwitch = (key: string) => (store: PreferenceStore) => store.getBoolean(key) ?? true;
const storedSwitch = (key: string) =>
  storedSetting({ read: readSwitch(key), write: (store, isOn: boolean) => store.set(key, isOn) });

const effectsKey = "game_sfx_sound_enabled";
const voiceKey = "game_sfx_voice_enabled";
const languageKey = "game_voice_locale";

export const gameEffectsEnabled = storedSwitch(effectsKey);
export const gameVoiceEnabled = storedSwitch(voiceKey);

const chosenLanguage = storedSetting({
  read: (store) => store.getString(languageKey),
  write: (store, language: Language) => store.set(languageKey, language),
});
const languageOr = (usual: Language, chosen: string | undefined): Language =>
  chosen === "zh" || chosen === "en" ? chosen : usual;

/** The language of the announcer. By default, that of the screens. */
export const gameVoiceLanguage = atom(
  (get): Language => languageOr(get(screenLanguageProvider), get(chosenLanguage)),
  (_get, set, language: Language) => set(chosenLanguage, language),
);

/** The current settings, for `GameAudioService`. */
export const loadGameAudioSettings = (store: PreferenceStore, screenLanguage: Language) => ({
  hasEffects: readSwitch(effectsKey)(store),
  hasVoice: readSwitch(voiceKey)(store),
  language: languageOr(screenLanguage, store.getString(languageKey)),
});
export type GameAudioSettings = ReturnType<typeof loadGameAudioSettings>;
