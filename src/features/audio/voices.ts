import { apiClientProvider } from "../../core/net/apiClientProvider";
import { type SpeechVoice, speechVoices } from "../../core/net/contract/speech";
import { loaded } from "../../core/state/loaded";
import { pickLocalizedText } from "../../core/text/pickLocalizedText";
import type { Language, Text } from "../../core/text/Text";
import { systemVoiceProvider, ttsAudioCacheProvider } from "./TtsService";

/** The voices that the server lends. */
export const onlineVoicesProvider = loaded(async (get, signal) => {
  const patience = { answer: 4000, piece: 4000 };
  const options = { signal, patience, isBackground: true };
  return (await get(apiClientProvider).call(speechVoices, {}, options)).items;
});

export const systemLanguagesProvider = loaded((get) => get(systemVoiceProvider).languages());

export const cachedSpeechSizeProvider = loaded((get) => get(ttsAudioCacheProvider).sizeBytes());

/** "en" of "en_US" */
export const primaryLanguageSubtag = (tag: string): string =>
  tag.trim().toLowerCase().replaceAll("_", "-").split("-", 1)[0]!;

const languageNames: Readonly<Record<string, Text>> = {
  zh: { zh: "中文", en: "Chinese" },
  en: { zh: "英语", en: "English" },
  ja: { zh: "日语", en: "Japanese" },
  ko: { zh: "韩语", en: "Korean" },
  yue: { zh: "粤语", en: "Cantonese" },
  fr: { zh: "法语", en: "French" },
  de: { zh: "德语", en: "German" },
  es: { zh: "西班牙语", en: "Spanish" },
  ru: { zh: "俄语", en: "Russian" },
  ar: { zh: "阿拉伯语", en: "Arabic" },
  it: { zh: "意大利语", en: "Italian" },
  pt: { zh: "葡萄牙语", en: "Portuguese" },
  th: { zh: "泰语", en: "Thai" },
  vi: { zh: "越南语", en: "Vietnamese" },
  id: { zh: "印尼语", en: "Indonesian" },
};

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
