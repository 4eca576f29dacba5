import type { SttModelInfo } from "../../core/net/contract/dictation";
import { pickLocalizedText } from "../../core/text/pickLocalizedText";
import type { Language, Text } from "../../core/text/Text";
import { languageNames } from "../audio/languageNames";
import { phoneModelNames, texts } from "./texts";

const ofPhone = (language: Language): SttModelInfo => ({
  id: 0,
  // No model of a server can be called so: a folder could not have this name.
  model_code: `phone:${language}`,
  name: "",
  name_i18n: { ...phoneModelNames[language] },
  desc_i18n: { ...texts.ofPhoneAbout },
  name_resolved: "",
  desc_resolved: "",
  kind: "streaming",
  languages: [language],
  accuracy_level: 4,
  version: "",
  file_url: "",
  file_size: 0,
  file_md5: "",
  is_default: 0,
  sort_order: undefined,
});

/** The phone's own recogniser has to be told which language it hears. */
const phoneLanguages = new Map([
  [ofPhone("zh"), "zh-CN"],
  [ofPhone("en"), "en-US"],
]);
export const phoneModels: readonly SttModelInfo[] = [...phoneLanguages.keys()];

/** Nothing for a model that is a package. */
export const phoneLanguageOf = (model: SttModelInfo): string | undefined => phoneLanguages.get(model);

export const isStreaming = ({ kind }: SttModelInfo) => kind === "streaming";

export const modeLabel = (model: SttModelInfo): Text =>
  isStreaming(model) ? texts.liveTyping : texts.afterRecording;

export const displayName = (model: SttModelInfo, language: Language): string =>
  pickLocalizedText(model.name_i18n, language).trim() || model.name_resolved || model.name;

export const descriptionFor = (model: SttModelInfo, language: Language): string =>
  pickLocalizedText(model.desc_i18n, language).trim() || model.desc_resolved;

export const sttLanguageName = (code: string, language: Language): string =>
  languageNames[code.trim().toLowerCase()]?.[language] ?? code;

export const languagesLabel = ({ languages }: SttModelInfo, language: Language): string =>
  languages.length === 0
    ? texts.multilingual[language]
    : languages.map((code) => sttLanguageName(code, language)).join(" / ");

const rank = (code: string) => ["zh", "en"].indexOf(code) + 1 || 3;

/** Every language that some model knows: Chinese and English first. */
export const languagesOf = (models: readonly SttModelInfo[]): string[] =>
  [...new Set(models.flatMap(({ languages }) => languages))].sort(
    (a, b) => rank(a) - rank(b) || (a < b ? -1 : 1),
  );

/** Those that know one of the languages; all where none is chosen. */
export const modelsFor = (models: readonly SttModelInfo[], languages: ReadonlySet<string>) =>
  languages.size === 0
    ? models
    : models.filter((model) => model.languages.some((code) => languages.has(code)));
