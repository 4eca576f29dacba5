import recognitionUrl from "sherpa-onnx/sherpa-onnx-asr.js?url";
import detectionUrl from "sherpa-onnx/sherpa-onnx-vad.js?url";
import programUrl from "sherpa-onnx/sherpa-onnx-wasm-nodejs.js?url";
import engineUrl from "sherpa-onnx/sherpa-onnx-wasm-nodejs.wasm?url";

/** The scripts of what recognises speech with a voice model. They are kept with all others of the app. */
export const engineScripts = {
  program: programUrl,
  recognition: recognitionUrl,
  detection: detectionUrl,
} as const;

/** The engine itself has fifteen megabytes, so it only comes with the first voice model. Then it is kept. */
export async function fetchEngine(): Promise<ArrayBuffer> {
  const cache = await caches.open("dictation");
  const kept = await cache.match(engineUrl);
  if (kept) return kept.arrayBuffer();
  const response = await fetch(engineUrl);
  if (!response.ok) throw new Error(`The engine did not come: ${response.status}`);
  // That of an earlier version is of no use any more.
  for (const request of await cache.keys()) await cache.delete(request);
  await cache.put(engineUrl, response.clone());
  return response.arrayBuffer();
}
