import type { MediaAccessErrorKind } from "../openMediaStream";

/**
 * Why speech recognition has stopped. Apart from problems with the microphone: there is no network, the phone
 * does not support the language, its recognizer is switched off, nobody spoke for a while, or something else
 * failed.
 */
export type SttErrorKind = MediaAccessErrorKind | "network" | "language" | "service" | "silence" | "failed";

export type SttEvent =
  /** The current sentence so far. Replaces the previous partial text. */
  | { readonly kind: "partial"; readonly text: string }
  /** A part of the text that will not change any more. */
  | { readonly kind: "finalText"; readonly text: string }
  /** Recognition has stopped. */
  | { readonly kind: "error"; readonly errorKind: SttErrorKind };

/** Speech recognition. The caller joins the texts. */
export interface SttRecognizer {
  /** Returns false if it cannot listen, after an error event with the reason. */
  start(onEvent: (event: SttEvent) => void): Promise<boolean>;
  /** Releases the microphone at once. Resolves after the last text has been reported. */
  stop(): Promise<void>;
  /** The current volume, from 0 to 1. Missing if it is unknown. */
  readonly level?: () => number;
  /** Frees the resources. The recognizer cannot be used afterwards. */
  release(): void;
}
