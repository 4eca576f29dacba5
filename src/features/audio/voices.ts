import { apiClientProvider } from "../../core/net/apiClientProvider";
import type { SpeechVoice } from "../../core/net/contract/speech";
import { loaded } from "../../core/state/loaded";
import { pickLocalizedText } from "../../core/text/pickLocalizedText";
import type { Language } from "../../core/text/Text";
import { languageNames, primaryLanguageSubtag } from "./languageNames";
import { fetchVoices } from "./synthesizeSpeech";
import { systemVoiceProvider, ttsAudioCacheProvider } from "./TtsService";

export const onlineVoicesProvider = loaded((get, signal) => fetchVoices(get(apiClientProvider), signal));

export const systemLanguagesProvider = loaded((get) => get(systemVoiceProvider).languages());

export const cachedSpeechSizeProvider = loaded((get) => get(ttsAudioCacheProvider).sizeBytes());

export const voiceName = (voice: SpeechVoice, language: Language): string =>
  pickLocalizedText(voice.name_i18n, language) || voice.name_resolved || voice.name;

/** Nothing where it would only repeat the name. */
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
