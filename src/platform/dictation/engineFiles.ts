import recognitionUrl from "sherpa-onnx/sherpa-onnx-asr.js?url";
import detectionUrl from "sherpa-onnx/sherpa-onnx-vad.js?url";
import programUrl from "sherpa-onnx/sherpa-onnx-wasm-nodejs.js?url";
import engineUrl from "sherpa-onnx/sherpa-onnx-wasm-nodejs.wasm?url";

/** What recognises speech with a voice model. Fifteen megabytes: they come along with the first model. */
export const engineFiles = {
  program: programUrl,
  engine: engineUrl,
  recognition: recognitionUrl,
  detection: detectionUrl,
} as const;

/** The service worker answers out of the same cache. */
const cacheName = "dictation";

/** Keeps them for times without a network. */
export async function keepEngineFiles() {
  const cache = await caches.open(cacheName);
  for (const url of Object.values(engineFiles)) {
    if (!(await cache.match(url))) await cache.add(url);
  }
}
