import { engineScripts, fetchEngine } from "./engineFiles";
import { pretendNode } from "./nodeFiles";
import { openVoiceModels } from "./openVoiceModels";
import type { SpeechEngine } from "./SpeechEngine";
import { readManifest, type SttManifest } from "./SttManifest";
import { openSenseVoiceEngine } from "./senseVoiceEngine";
import type { Sherpa } from "./sherpa";
import { openStreamingEngine } from "./streamingEngine";

/** Worker for speech recognition with a voice model. */

export type WorkerRequest =
  /** The name of the model's folder. */
  | { readonly open: string }
  | { readonly samples: Float32Array }
  /** The recording has ended. */
  | { readonly end: true };

export type WorkerMessage =
  | { readonly opened: { readonly sampleRate: number } }
  | { readonly partial: string }
  | { readonly finalText: string }
  | { readonly ended: true }
  | { readonly failure: string; readonly isCorrupted?: boolean };

const post = (message: WorkerMessage) => self.postMessage(message);

const modelPath = "/model/";

/** Finds the files that the manifest names, in the model's folder only. */
async function findFiles(folder: FileSystemDirectoryHandle, { files }: SttManifest) {
  const found = new Map<string, File>();
  for (const name of Object.values(files)) {
    let place = folder;
    const segments = name.split("/");
    // The file system rejects "..", so no path leads out of the folder.
    for (const segment of segments.slice(0, -1)) place = await place.getDirectoryHandle(segment);
    found.set(modelPath + name, await (await place.getFileHandle(segments.at(-1)!)).getFile());
  }
  return found;
}

/** Loads a script of the package. They are written for Node, and set `module.exports`. */
async function load<Exports>(url: string): Promise<Exports> {
  const module = { exports: {} };
  Object.assign(self, { module, exports: module.exports });
  await import(/* @vite-ignore */ new URL(url, self.location.href).href);
  return module.exports as Exports;
}

async function loadSherpa(): Promise<Sherpa> {
  // The script adds its functions to this object.
  const program = { wasmBinary: await fetchEngine() };
  const start = await load<(program: object) => Promise<unknown>>(engineScripts.program);
  await start(program);
  const recognition = await load<Omit<Sherpa, "program" | "createVad">>(engineScripts.recognition);
  const detection = await load<Pick<Sherpa, "createVad">>(engineScripts.detection);
  return { program, ...recognition, ...detection };
}

async function open(name: string): Promise<SpeechEngine> {
  const folder = await (await openVoiceModels()).getDirectoryHandle(name);
  const text = await (await (await folder.getFileHandle("manifest.json")).getFile()).text();
  const manifest = readManifest(text);
  pretendNode(await findFiles(folder, manifest));
  const pathOf = (role: string) => (manifest.files[role] ? modelPath + manifest.files[role] : "");
  const sherpa = await loadSherpa();
  const openEngine = manifest.engine === "offline_sensevoice" ? openSenseVoiceEngine : openStreamingEngine;
  const engine = openEngine(sherpa, {
    manifest,
    pathOf,
    onPartial: (partial) => post({ partial }),
    onFinal: (finalText) => post({ finalText }),
  });
  post({ opened: { sampleRate: manifest.sample_rate } });
  return engine;
}

let engine: SpeechEngine | undefined;

self.addEventListener("message", async ({ data }: MessageEvent<WorkerRequest>) => {
  try {
    if ("open" in data) engine = await open(data.open);
    else if ("samples" in data) engine?.addSamples(data.samples);
    else {
      engine?.end();
      post({ ended: true });
    }
  } catch (error) {
    const isCorrupted = error instanceof DOMException || error instanceof SyntaxError;
    post({ failure: String(error), isCorrupted });
  }
});
