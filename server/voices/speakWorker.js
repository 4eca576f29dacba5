import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { parentPort } from "node:worker_threads";
import createEspeak from "espeak-ng";
import { createMp3Encoder } from "wasm-media-encoders";

/** eSpeak blocks its thread while it works. The server loads this file as it is: plain JavaScript. */

const program = createRequire(import.meta.url)
  .resolve("espeak-ng")
  .replace(/\.js$/, ".wasm");
const compiled = readFile(program).then((bytes) => WebAssembly.compile(bytes));
const encoder = createMp3Encoder();

/** eSpeak writes one channel with 16 bits per sample, after a header of fixed length. */
const sampleRate = 22050;
const headerLength = 44;

parentPort.on("message", async ({ markup, wordsPerMinute }) => {
  const module = await compiled;
  // eSpeak is a command-line program: each text is a new run, with a temporary file system.
  const { FS } = await createEspeak({
    print() {},
    printErr() {},
    instantiateWasm(imports, done) {
      WebAssembly.instantiate(module, imports).then((instance) => done(instance, module));
      return {};
    },
    preRun: [({ FS }) => FS.writeFile("text", markup)],
    arguments: ["-m", "-s", String(wordsPerMinute), "-f", "text", "-w", "sound"],
  });
  const samples = polish(new Int16Array(FS.readFile("sound").slice(headerLength).buffer));
  parentPort.postMessage(samples ? toMp3(samples, await encoder) : new Uint8Array());
});

/**
 * Softens the shrill sound of eSpeak, and makes all voices equally loud. Returns samples from -1 to 1, or
 * `undefined` if all of them are silent.
 */
function polish(samples) {
  const polished = new Float32Array(samples.length);
  let [deep, power, heard, peak] = [0, 0, 0, 0];
  for (let at = 0; at < samples.length; at += 1) {
    const sample = samples[at] / 32768;
    deep += 0.2 * (sample - deep);
    const softer = deep + 0.6 * (sample - deep);
    polished[at] = softer;
    peak = Math.max(peak, Math.abs(softer));
    if (Math.abs(softer) < 0.01) continue;
    power += softer * softer;
    heard += 1;
  }
  if (heard === 0) return undefined;
  const gain = Math.min(0.14 / Math.sqrt(power / heard), 0.9 / peak);
  return polished.map((sample) => sample * gain);
}

/** MP3 has a seventh of the size, which saves traffic and space on the phone. */
function toMp3(samples, mp3) {
  mp3.configure({ sampleRate, channels: 1, bitrate: 48 });
  const parts = [];
  // In pieces, because the encoder reserves memory for the longest one.
  for (let at = 0; at < samples.length; at += sampleRate) {
    parts.push(Buffer.from(mp3.encode([samples.subarray(at, at + sampleRate)])));
  }
  parts.push(Buffer.from(mp3.finalize()));
  return new Uint8Array(Buffer.concat(parts));
}
