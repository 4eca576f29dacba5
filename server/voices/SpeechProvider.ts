import type * as v from "valibot";
import type { speechVoice } from "../../src/core/net/contract/voices";

export type Voice = v.InferInput<typeof speechVoice> & { readonly vcn: string };

/** Sample texts, which learners hear before they choose a voice. */
export const samples = {
  zh: "你好！每天学一点，日积月累，收获满满。",
  en: "Hello! A little every day goes a long way.",
};

/** A source of voices: the built-in ones, or an external service. */
export interface SpeechProvider {
  /** Part of the cache key: each provider reads a text differently. */
  readonly name: string;
  readonly voices: Voice[];
  /** How many texts are synthesized in parallel. */
  readonly atOnce: number;
  /** The voice that reads this text if `vcn` is requested, which may be unknown here. */
  voiceFor(text: string, vcn: string): string;
  /** Returns a sound file, or an empty one if the text has no words, or only of unsupported scripts. */
  speak(text: string, vcn: string, speed: number): Promise<Uint8Array>;
}
