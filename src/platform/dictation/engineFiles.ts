import recognitionUrl from "sherpa-onnx/sherpa-onnx-asr.js?url";
import detectionUrl from "sherpa-onnx/sherpa-onnx-vad.js?url";
import programUrl from "sherpa-onnx/sherpa-onnx-wasm-nodejs.js?url";
import engineUrl from "sherpa-onnx/sherpa-onnx-wasm-nodejs.wasm?url";
import { downloadCache } from "../downloadCache";

/** The scripts of the speech engine. They are precached with the app. */
export const engineScripts = {
  program: programUrl,
  recognition: recognitionUrl,
  detection: detectionUrl,
} as const;

const engine = downloadCache("dictation", [engineUrl]);

/** The engine has 15 MB, so it is downloaded with the first voice model, and then cached. */
export const fetchEngine = async (): Promise<ArrayBuffer> => (await engine.read(engineUrl)).arrayBuffer();
