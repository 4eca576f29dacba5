import type { SttManifest } from "./SttManifest";

/** Recognises speech with one voice model. It works as long as a call takes, so it lives in a worker. */
export interface SpeechEngine {
  /** The next piece of sound, at the model's sample rate. */
  hear(samples: Float32Array): void;
  /** Nothing more comes of this take; the next piece begins another one. */
  end(): void;
}

export interface EngineUse {
  readonly manifest: SttManifest;
  /** The path of the file with this role; empty where the manifest names none. */
  pathOf(role: string): string;
  onPartial(text: string): void;
  onFinal(text: string): void;
}

/** The package gives no reason: it writes one to the console. */
export function checkOpened<Part extends { readonly handle: number }>(part: Part): Part {
  if (!part.handle) throw new Error("The engine refuses the voice model");
  return part;
}
