import type { AccessTrouble } from "../openMediaStream";

/**
 * Why nothing is heard any more. Besides what can be wrong with the microphone: the phone's recogniser has no network,
 * does not know the language or is switched off; nobody spoke for a while; or something broke.
 */
export type SttTrouble = AccessTrouble | "network" | "language" | "service" | "silence" | "failed";

export type SttEvent =
  /** What the present sentence sounds like so far, in place of the last one. */
  | { readonly kind: "partial"; readonly text: string }
  /** A piece that will not change any more. */
  | { readonly kind: "finalText"; readonly text: string }
  /** It has stopped listening. */
  | { readonly kind: "error"; readonly trouble: SttTrouble };

/** Turns speech into text. It keeps none: whoever listens puts the pieces together. */
export interface SttRecognizer {
  /** False where it cannot listen; an error has told why. */
  start(onEvent: (event: SttEvent) => void): Promise<boolean>;
  /** The microphone is free at once. What was still being recognised arrives before this ends. */
  stop(): Promise<void>;
  /** How loud it is at this moment, from 0 to 1, where that can be told. */
  readonly level?: () => number;
  /** It is of no use afterwards. */
  release(): void;
}
