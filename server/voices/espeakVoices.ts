import { usualVoice } from "../../src/core/net/contract/voices";
import { type SpeechProvider, samples, type Voice } from "./SpeechProvider";
import { SpeechWorker } from "./SpeechWorker";
import { sayChinese } from "./sayChinese";
import { sayPinyin } from "./sayPinyin";

interface SpokenLanguage {
  /** eSpeak's name for the language. */
  readonly program: string;
  readonly script: "Han" | "Hangul" | "Latin";
  readonly names: { readonly zh: string; readonly en: string };
  readonly sample: string;
}

/** Japanese is missing, because eSpeak cannot read its Chinese characters. */
const languages = {
  "zh-CN": {
    program: "cmn",
    script: "Han",
    names: { zh: "普通话", en: "Mandarin" },
    sample: samples.zh,
  },
  "en-US": {
    program: "en-us",
    script: "Latin",
    names: { zh: "美式英语", en: "American English" },
    sample: samples.en,
  },
  "en-GB": {
    program: "en-gb-x-rp",
    script: "Latin",
    names: { zh: "英式英语", en: "British English" },
    sample: samples.en,
  },
  "fr-FR": {
    program: "fr-fr",
    script: "Latin",
    names: { zh: "法语", en: "French" },
    sample: "Bonjour ! Un peu chaque jour, et l’on va loin.",
  },
  "de-DE": {
    program: "de",
    script: "Latin",
    names: { zh: "德语", en: "German" },
    sample: "Hallo! Jeden Tag ein wenig, und man kommt weit.",
  },
  "es-ES": {
    program: "es",
    script: "Latin",
    names: { zh: "西班牙语", en: "Spanish" },
    sample: "¡Hola! Un poco cada día lleva muy lejos.",
  },
  "ko-KR": {
    program: "ko",
    script: "Hangul",
    names: { zh: "韩语", en: "Korean" },
    sample: "안녕하세요! 매일 조금씩 배우면 멀리 갈 수 있어요.",
  },
} as const satisfies Record<string, SpokenLanguage>;

const genders = {
  female: { zh: "女声", en: "female" },
  male: { zh: "男声", en: "male" },
} as const;

interface OwnVoice {
  readonly vcn: string;
  readonly language: keyof typeof languages;
  readonly gender: keyof typeof genders;
  readonly name: { readonly zh: string; readonly en: string };
  readonly isDefault?: true;
}

/** Replacements are searched from the top, so the first voice of a language and gender replaces others. */
const ownVoices: readonly OwnVoice[] = [
  {
    vcn: usualVoice,
    language: "zh-CN",
    gender: "female",
    name: { zh: "小禾", en: "Xiaohe" },
    isDefault: true,
  },
  {
    vcn: "zh-CN-male",
    language: "zh-CN",
    gender: "male",
    name: { zh: "小岩", en: "Xiaoyan" },
  },
  {
    vcn: "en-US-female",
    language: "en-US",
    gender: "female",
    name: { zh: "艾米", en: "Amy" },
    isDefault: true,
  },
  {
    vcn: "en-US-male",
    language: "en-US",
    gender: "male",
    name: { zh: "杰克", en: "Jack" },
  },
  {
    vcn: "en-GB-female",
    language: "en-GB",
    gender: "female",
    name: { zh: "爱丽丝", en: "Alice" },
  },
  {
    vcn: "en-GB-male",
    language: "en-GB",
    gender: "male",
    name: { zh: "乔治", en: "George" },
  },
  {
    vcn: "fr-FR-female",
    language: "fr-FR",
    gender: "female",
    name: { zh: "玛丽", en: "Marie" },
  },
  {
    vcn: "de-DE-female",
    language: "de-DE",
    gender: "female",
    name: { zh: "安娜", en: "Anna" },
  },
  {
    vcn: "es-ES-female",
    language: "es-ES",
    gender: "female",
    name: { zh: "露西亚", en: "Lucía" },
  },
  {
    vcn: "ko-KR-female",
    language: "ko-KR",
    gender: "female",
    name: { zh: "智妍", en: "Jiyeon" },
  },
];

function describe({ vcn, language, gender, name, isDefault }: OwnVoice): Voice {
  const { names, sample } = languages[language];
  const descriptions = {
    zh: `${names.zh}${genders[gender].zh}`,
    en: `${names.en}, ${genders[gender].en}`,
  };
  return {
    vcn,
    name: name.zh,
    language,
    gender,
    description: descriptions.zh,
    sample_text: sample,
    is_default: isDefault ? 1 : 0,
    is_robotic: 1,
    name_i18n: name,
    desc_i18n: descriptions,
    locale_i18n: names,
  };
}

type Script = SpokenLanguage["script"];

const letters: readonly (readonly [Script, RegExp])[] = [
  ["Han", /\p{Script=Han}/u],
  ["Hangul", /\p{Script=Hangul}/u],
  ["Latin", /\p{Script=Latin}/u],
];

/** Excludes Japanese, whose Chinese characters would be read as Chinese. */
const isReadable = (text: string) =>
  !/[\p{Script=Hiragana}\p{Script=Katakana}]/u.test(text) &&
  (!/\p{L}/u.test(text) || letters.some(([, letter]) => letter.test(text)));

/** The requested voice if it can read this script, or else another one, if possible of the same gender. */
function readerOf(script: Script | undefined, requestedVoice: OwnVoice | undefined): OwnVoice {
  const capableVoices = ownVoices.filter(({ language }) => !script || languages[language].script === script);
  return (
    capableVoices.find((voice) => voice === requestedVoice) ??
    capableVoices.find(({ gender }) => gender === requestedVoice?.gender) ??
    capableVoices[0]!
  );
}

const voiceOf = (vcn: string) => ownVoices.find((voice) => voice.vcn === vcn);

/**
 * Replaces a voice that can read no part of the text: an English one would read Chinese as "Chinese
 * letter, Chinese letter". `speak` gives each part of a mixed text its own voice.
 */
function voiceFor(text: string, vcn: string): string {
  const requestedVoice = voiceOf(vcn);
  const scripts = letters.flatMap(([script, letter]) => (letter.test(text) ? script : []));
  const canReadPart = requestedVoice && scripts.includes(languages[requestedVoice.language].script);
  return readerOf(canReadPart ? undefined : scripts[0], requestedVoice).vcn;
}

interface Part {
  script?: Script;
  text: string;
}

/** Splits a text where its script changes. Digits and punctuation belong to the part before them. */
function splitByScript(text: string): Part[] {
  const parts: Part[] = [{ text: "" }];
  for (const character of text) {
    const script = letters.find(([, letter]) => letter.test(character))?.[0];
    let part = parts.at(-1)!;
    if (script && part.script && script !== part.script) {
      part = { text: "" };
      parts.push(part);
    }
    part.script ??= script;
    part.text += character;
  }
  return parts;
}

/** Returns the SSML for a part of a text. eSpeak's own intonation is too flat. */
function markupOf(
  { script, text }: Part,
  { requestedVoice, isAmongChinese }: { requestedVoice: OwnVoice; isAmongChinese: boolean },
) {
  const pinyin = script === "Latin" ? sayPinyin(text, isAmongChinese) : undefined;
  const { language, gender } = readerOf(pinyin ? "Han" : script, requestedVoice);
  const isChinese = language === "zh-CN";
  const program = pinyin ? "cmn-latn-pinyin" : languages[language].program;
  const spokenText = pinyin ?? (isChinese ? sayChinese(text) : text);
  // The tones of Chinese need a wider range and a higher pitch.
  const melody = isChinese ? 'pitch="+20%" range="200%"' : 'range="180%"';
  const escapedText = spokenText.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
  return `<voice xml:lang="${program}" gender="${gender}"><prosody ${melody}>${escapedText}</prosody></voice>`;
}

/** The built-in voices, by eSpeak. They sound robotic, but need no network and no account. */
export function espeakVoices(worker = new SpeechWorker()): SpeechProvider {
  return {
    // Part of the cache key. Increase the number when the sound changes.
    name: "own 4",
    voices: ownVoices.map(describe),
    atOnce: 1,
    voiceFor,
    async speak(text, vcn, speed) {
      if (!isReadable(text)) return new Uint8Array();
      const voice = voiceOf(vcn)!;
      // eSpeak treats control characters and double brackets as commands.
      const safeText = text.replace(/[^\P{Cc}\n]/gu, " ").replaceAll("[[", "[ [");
      const parts = splitByScript(safeText);
      const isAmongChinese = parts.some(({ script }) => script === "Han");
      const markup = parts.map((part) => markupOf(part, { requestedVoice: voice, isAmongChinese }));
      return worker.speak({
        markup: `<speak>${markup.join("")}</speak>`,
        wordsPerMinute: Math.round((voice.language === "zh-CN" ? 180 : 150) * speed),
      });
    },
  };
}
