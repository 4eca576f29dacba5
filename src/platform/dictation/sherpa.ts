/** Types for the used part of the package `sherpa-onnx`, which has none. */

interface SherpaStream {
  acceptWaveform(sampleRate: number, samples: Float32Array): void;
  inputFinished(): void;
  free(): void;
}

interface OnlineRecognizer {
  /** 0 if the model cannot be used. */
  readonly handle: number;
  createStream(): SherpaStream;
  isReady(stream: SherpaStream): boolean;
  decode(stream: SherpaStream): void;
  isEndpoint(stream: SherpaStream): boolean;
  reset(stream: SherpaStream): void;
  getResult(stream: SherpaStream): { readonly text: string };
}

interface OfflineRecognizer {
  readonly handle: number;
  createStream(): Omit<SherpaStream, "inputFinished">;
  decode(stream: object): void;
  getResult(stream: object): { readonly text: string };
}

interface Vad {
  readonly handle: number;
  acceptWaveform(samples: Float32Array): void;
  isEmpty(): boolean;
  front(): { readonly samples: Float32Array };
  pop(): void;
  flush(): void;
  reset(): void;
}

/** The running WebAssembly module. */
type Program = object;

export interface Sherpa {
  readonly program: Program;
  createOnlineRecognizer(program: Program, config: object): OnlineRecognizer;
  readonly OfflineRecognizer: new (config: object, program: Program) => OfflineRecognizer;
  createVad(program: Program, config: object): Vad;
}
