import { apiClientProvider } from "../../core/net/apiClientProvider";
import { type SpeechVoice, usualVoice } from "../../core/net/contract/voices";
import { atom } from "../../core/state/atom";
import { loaded } from "../../core/state/loaded";
import { pickLocalizedText } from "../../core/text/pickLocalizedText";
import type { Language } from "../../core/text/Text";
import { languageNames, primaryLanguageSubtag } from "./languageNames";
import { activeTtsVoiceProvider } from "./speechSettings";
import { areRobotic, fetchVoices } from "./synthesizeSpeech";
import { systemVoiceProvider, ttsAudioCacheProvider } from "./TtsService";

export const onlineVoicesProvider = loaded((get, signal) => fetchVoices(get(apiClientProvider), signal));

const systemVoiceInfoProvider = loaded(async (get) => {
  const voice = get(systemVoiceProvider);
  return { languages: await voice.languages(), engine: await voice.engine() };
});

export const cachedSpeechSizeProvider = loaded((get) => get(ttsAudioCacheProvider).sizeBytes());

/** The available voices. Setting it refreshes them. */
export const voiceSettingsProvider = atom(
  (get) => {
    const online = get(onlineVoicesProvider);
    const system = get(systemVoiceInfoProvider).data;
    return {
      voices: online.data ?? [],
      isLoading: online.isLoading,
      /** `undefined` until the phone's voices are known. */
      system,
      isSystemMissing: system?.languages.length === 0,
      /** Whether the mode `auto` prefers the phone's voice. */
      isPhoneFirst:
        !!system?.languages.length &&
        areRobotic(online.data ?? []) &&
        get(activeTtsVoiceProvider) === usualVoice,
      isOnlineMissing: online.error !== undefined && !online.data?.length,
    };
  },
  (_get, set) => {
    set(onlineVoicesProvider);
    set(systemVoiceInfoProvider);
    set(cachedSpeechSizeProvider);
  },
);

export const voiceName = (voice: SpeechVoice, language: Language): string =>
  pickLocalizedText(voice.name_i18n, language) || voice.name_resolved || voice.name;

/** Empty if it would only repeat the name. */
export function voiceDescription(voice: SpeechVoice, language: Language): string {
  const texts = [pickLocalizedText(voice.desc_i18n, language), voice.desc_resolved, voice.description];
  const description = texts.find(Boolean)?.trim() ?? "";
  return description === voiceName(voice, language).trim() ? "" : description;
}

export const voiceLanguage = (voice: SpeechVoice, language: Language): string =>
  pickLocalizedText(voice.locale_i18n, language) ||
  languageNames[primaryLanguageSubtag(voice.language)]?.[language] ||
  voice.language_name_resolved ||
  voice.language;
