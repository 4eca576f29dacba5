import * as v from "valibot";
import { endpoint } from "./endpoint";
import { textsByLanguage } from "./values";

/** In characters. The server refuses longer texts, since its voices speak one by one. The app splits them. */
export const maxSpeechLength = 300;

/** The `vcn` of the voice that is used until the learner chooses one. */
export const usualVoice = "zh-CN-XiaoxiaoNeural";

/** Converts text to speech. Free for the learner, and cached by the server. */
export const synthesizeSpeech = endpoint({
  method: "POST",
  path: "/app/tts/synthesize",
  request: v.object({
    text: v.pipe(v.string(), v.trim(), v.nonEmpty()),
    /** The `vcn` of a voice. An unknown one is replaced by a voice for the text's language. */
    voice: v.optional(v.string(), ""),
    /** 1 is the normal speed. */
    speed: v.optional(v.pipe(v.number(), v.minValue(0.25), v.maxValue(4)), 1),
  }),
  data: v.object({
    /** A full URL, or a path on the server's origin, without `apiBase`. `Content-Type` tells the format. */
    audio_url: v.nullish(v.string(), ""),
    audio_hash: v.nullish(v.string()),
  }),
});

const text = v.nullish(v.string(), "");
const whole = (usual: number) => v.nullish(v.pipe(v.number(), v.integer()), usual);

export const speechVoice = v.object({
  /** The name of the voice for `synthesizeSpeech`. */
  vcn: v.nullish(v.string(), usualVoice),
  name: v.nullish(v.string(), "晓晓 (自然女声)"),
  /** Such as zh-CN, en_US or yue. */
  language: v.nullish(v.string(), "zh-CN"),
  /** female, male, child or other. */
  gender: v.nullish(v.string(), "female"),
  description: text,
  sample_url: v.nullish(v.string()),
  sample_text: text,
  /** Exactly 1 for a recommended one. */
  is_default: whole(0),
  /** Exactly 1 for a robotic voice. Most phones have better ones. */
  is_robotic: whole(0),
  tier: whole(1),
  name_i18n: textsByLanguage,
  desc_i18n: textsByLanguage,
  locale_i18n: textsByLanguage,
  name_resolved: text,
  desc_resolved: text,
  language_name_resolved: text,
});
export type SpeechVoice = v.InferOutput<typeof speechVoice>;

export const speechVoices = endpoint({
  method: "GET",
  path: "/app/tts/voices",
  data: v.nullish(v.object({ items: v.nullish(v.array(speechVoice), []) }), { items: [] }),
});
