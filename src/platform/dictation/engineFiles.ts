import recognitionUrl from "sherpa-onnx/sherpa-onnx-asr.js?url";
import detectionUrl from "sherpa-onnx/sherpa-onnx-vad.js?url";
import programUrl from "sherpa-onnx/sherpa-onnx-wasm-nodejs.js?url";
import engineUrl from "sherpa-onnx/sherpa-onnx-wasm-nodejs.wasm?url";
import { largeFiles } from "../largeFiles";

/** The scripts of what recognises speech with a voice model. They are kept with all others of the app. */
export const engineScripts = {
  program: programUrl,
  recognition: recognitionUrl,
  detection: detectionUrl,
} as const;

const engine = largeFiles("dictation", [engineUrl]);

/** The engine itself has fifteen megabytes, so it only comes with the first voice model. Then it is kept. */
export const fetchEngine = async (): Promise<ArrayBuffer> => (await engine.read(engineUrl)).arrayBuffer();
