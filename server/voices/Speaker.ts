import type * as v from "valibot";
import type { speechVoice } from "../../src/core/net/contract/voices";

export type Voice = v.InferInput<typeof speechVoice> & { readonly vcn: string };

/** What a voice says to be chosen. */
export const samples = {
  zh: "你好！每天学一点，日积月累，收获满满。",
  en: "Hello! A little every day goes a long way.",
};

/** Whoever lends the server a voice. */
export interface Speaker {
  /** Tells apart what several speakers made of one text. */
  readonly name: string;
  readonly voices: Voice[];
  /** How many texts are spoken at the same time. */
  readonly atOnce: number;
  /** The voice that speaks when this one is asked for. It may be one that is not known here. */
  voiceFor(text: string, vcn: string): string;
  /** Gives a sound file, or an empty one where there is nothing to say: only dots, or letters that nobody here can read. */
  speak(text: string, vcn: string, speed: number): Promise<Uint8Array>;
}
