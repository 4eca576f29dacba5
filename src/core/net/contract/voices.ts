import * as v from "valibot";
import { endpoint } from "./endpoint";
import { textsByLanguage } from "./values";

/**
 * In characters. Longer texts are refused before anybody works on them, since the server's own voices say one after the
 * other. The app cuts its texts into shorter ones.
 */
export const longestSpeech = 300;

/** The `vcn` that a phone asks for until somebody chooses. */
export const usualVoice = "zh-CN-XiaoxiaoNeural";

/** Makes sound of a text. It costs the learner nothing, and what was said before comes at once. */
export const synthesizeSpeech = endpoint({
  method: "POST",
  path: "/app/tts/synthesize",
  request: v.object({
    text: v.pipe(v.string(), v.trim(), v.nonEmpty()),
    /** The `vcn` of a voice. One that the server does not know is replaced by one that speaks the text's language. */
    voice: v.optional(v.string(), ""),
    /** 1 is as people speak. */
    speed: v.optional(v.pipe(v.number(), v.minValue(0.25), v.maxValue(4)), 1),
  }),
  data: v.object({
    /** A whole address, or a path on the server's origin, without the API's base. The file says what kind it is. */
    audio_url: v.nullish(v.string(), ""),
    audio_hash: v.nullish(v.string()),
  }),
});

const text = v.nullish(v.string(), "");
const whole = (usual: number) => v.nullish(v.pipe(v.number(), v.integer()), usual);

export const speechVoice = v.object({
  /** What `synthesizeSpeech` calls it. */
  vcn: v.nullish(v.string(), usualVoice),
  name: v.nullish(v.string(), "晓晓 (自然女声)"),
  /** Such as zh-CN, en_US or yue. */
  language: v.nullish(v.string(), "zh-CN"),
  /** female, male, child or other. */
  gender: v.nullish(v.string(), "female"),
  description: text,
  sample_url: v.nullish(v.string()),
  /** What it says to introduce itself. */
  sample_text: text,
  /** Exactly 1 for a recommended one. */
  is_default: whole(0),
  /** Exactly 1 for one that sounds like a machine: most phones have better ones. */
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
