import type { SttManifest } from "./SttManifest";

/** Recognizes speech with a voice model. Calls block until they are finished, so it runs in a worker. */
export interface SpeechEngine {
  /** Receives the next samples, at the model's sample rate. */
  addSamples(samples: Float32Array): void;
  /** Ends a recording. The next samples start a new one. */
  end(): void;
}

export interface EngineUse {
  readonly manifest: SttManifest;
  /** The path of the file with this role. Empty if the manifest has none. */
  pathOf(role: string): string;
  onPartial(text: string): void;
  onFinal(text: string): void;
}

/** Throws if the engine could not open the model. The package only writes the reason to the console. */
export function checkOpened<Part extends { readonly handle: number }>(part: Part): Part {
  if (!part.handle) throw new Error("The speech engine could not open the voice model");
  return part;
}
