import { usualVoice } from "../../src/core/net/contract/speech";
import type { Speaker, Voice } from "./Speaker";
import { SpeechWorker } from "./SpeechWorker";

const languages = {
  "zh-CN": {
    names: { zh: "普通话", en: "Mandarin" },
    sample: "你好！每天学一点，日积月累，收获满满。",
  },
  "en-US": {
    names: { zh: "美式英语", en: "American English" },
    sample: "Hello! A little every day goes a long way.",
  },
  "en-GB": {
    names: { zh: "英式英语", en: "British English" },
    sample: "Hello! A little every day goes a long way.",
  },
} as const;

const genders = {
  female: { zh: "女声", en: "female" },
  male: { zh: "男声", en: "male" },
} as const;

interface OwnVoice {
  readonly vcn: string;
  /** The program's name for the language and for the sound of the voice. */
  readonly program: string;
  readonly language: keyof typeof languages;
  readonly gender: keyof typeof genders;
  readonly name: { readonly zh: string; readonly en: string };
  readonly isDefault?: true;
}

/** Of those that speak a language, the first one of a gender steps in for others. */
const own: readonly OwnVoice[] = [
  {
    vcn: usualVoice,
    program: "cmn+f2",
    language: "zh-CN",
    gender: "female",
    name: { zh: "小禾", en: "Xiaohe" },
    isDefault: true,
  },
  {
    vcn: "zh-CN-male",
    program: "cmn",
    language: "zh-CN",
    gender: "male",
    name: { zh: "小岩", en: "Xiaoyan" },
  },
  {
    vcn: "en-US-female",
    program: "en-us+f2",
    language: "en-US",
    gender: "female",
    name: { zh: "艾米", en: "Amy" },
    isDefault: true,
  },
  {
    vcn: "en-US-male",
    program: "en-us",
    language: "en-US",
    gender: "male",
    name: { zh: "杰克", en: "Jack" },
  },
  {
    vcn: "en-GB-female",
    program: "en-gb-x-rp+f2",
    language: "en-GB",
    gender: "female",
    name: { zh: "爱丽丝", en: "Alice" },
  },
  {
    vcn: "en-GB-male",
    program: "en-gb-x-rp",
    language: "en-GB",
    gender: "male",
    name: { zh: "乔治", en: "George" },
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
    name_i18n: name,
    desc_i18n: descriptions,
    locale_i18n: names,
  };
}

/** An English voice reads Chinese as "Chinese letter, Chinese letter", so a colleague steps in. */
function voiceFor(text: string, vcn: string): string {
  const asked = own.find((voice) => voice.vcn === vcn);
  const needed = /\p{Script=Han}/u.test(text) ? "zh" : /\p{Script=Latin}/u.test(text) ? "en" : "";
  if (asked?.language.startsWith(needed)) return asked.vcn;
  const able = own.filter(({ language }) => language.startsWith(needed));
  return (able.find(({ gender }) => gender === asked?.gender) ?? able[0]!).vcn;
}

/** The voices that come with the server. They sound like a machine, and need neither a network nor an account. */
export function ownVoices(worker = new SpeechWorker()): Speaker {
  return {
    name: "own",
    voices: own.map(describe),
    voiceFor,
    speak: (text, vcn, speed) =>
      worker.speak({
        // Control characters and double brackets would be commands to the program.
        text: text.replace(/[^\P{Cc}\n]/gu, " ").replaceAll("[[", "[ ["),
        voice: own.find((voice) => voice.vcn === vcn)!.program,
        wordsPerMinute: Math.round(160 * speed),
      }),
  };
}
