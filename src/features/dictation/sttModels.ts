import type { SttModelInfo } from "../../core/net/contract/dictation";
import { pickLocalizedText } from "../../core/text/pickLocalizedText";
import type { Language, Text } from "../../core/text/Text";
import { languageNames } from "../audio/languageNames";
import { phoneModelNames, texts } from "./texts";

/** The phone's or browser's own speech recognition, with a model for each language that it can be set to. */
export interface PhoneModel {
  /** The colon avoids conflicts with the server's models, whose codes become names of folders. */
  readonly model_code: `phone:${Language}`;
  readonly speechLanguage: string;
  readonly languages: readonly [Language];
}

export const phoneModels: readonly PhoneModel[] = [
  { model_code: "phone:zh", speechLanguage: "zh-CN", languages: ["zh"] },
  { model_code: "phone:en", speechLanguage: "en-US", languages: ["en"] },
];

/** A model of the phone or one of the server. */
export type VoiceModel = PhoneModel | SttModelInfo;

export const isPhoneModel = (model: VoiceModel): model is PhoneModel => "speechLanguage" in model;

export const isStreaming = (model: VoiceModel) => isPhoneModel(model) || model.kind === "streaming";

export const modeLabel = (model: VoiceModel): Text =>
  isStreaming(model) ? texts.liveTyping : texts.afterRecording;

export const displayName = (model: VoiceModel, language: Language): string =>
  isPhoneModel(model)
    ? phoneModelNames[model.languages[0]][language]
    : pickLocalizedText(model.name_i18n, language).trim() || model.name_resolved || model.name;

export const descriptionFor = (model: VoiceModel, language: Language): string =>
  isPhoneModel(model)
    ? texts.ofPhoneAbout[language]
    : pickLocalizedText(model.desc_i18n, language).trim() || model.desc_resolved;

export const sttLanguageName = (code: string, language: Language): string =>
  languageNames[code.trim().toLowerCase()]?.[language] ?? code;

export const languagesLabel = ({ languages }: SttModelInfo, language: Language): string =>
  languages.length === 0
    ? texts.multilingual[language]
    : languages.map((code) => sttLanguageName(code, language)).join(" / ");

const rank = (code: string) => ["zh", "en"].indexOf(code) + 1 || 3;

/** Returns the languages of all models, with Chinese and English first. */
export const languagesOf = (models: readonly VoiceModel[]): string[] =>
  [...new Set(models.flatMap(({ languages }) => languages))].sort(
    (a, b) => rank(a) - rank(b) || (a < b ? -1 : 1),
  );

/** Returns the models for any of these languages, or all models if there are none. */
export const modelsFor = (models: readonly VoiceModel[], languages: ReadonlySet<string>) =>
  languages.size === 0
    ? models
    : models.filter((model) => model.languages.some((code: string) => languages.has(code)));
