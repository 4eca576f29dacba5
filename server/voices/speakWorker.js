import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { parentPort } from "node:worker_threads";
import createEspeak from "espeak-ng";
import { createMp3Encoder } from "wasm-media-encoders";

/** Runs as it stands, in a thread of its own: while it speaks, nothing else gets a turn. */

const program = createRequire(import.meta.url)
  .resolve("espeak-ng")
  .replace(/\.js$/, ".wasm");
const compiled = readFile(program).then((bytes) => WebAssembly.compile(bytes));
const encoder = createMp3Encoder();

/** What the program writes: one channel of 16 bits, after a head of fixed length. */
const sampleRate = 22050;
const headLength = 44;

parentPort.on("message", async ({ markup, wordsPerMinute }) => {
  const module = await compiled;
  // It is a program for the command line: each text is one run, with a small file system that is gone afterwards.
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
  const samples = polish(new Int16Array(FS.readFile("sound").slice(headLength).buffer));
  parentPort.postMessage(samples ? toMp3(samples, await encoder) : new Uint8Array());
});

/**
 * The program is shriller than people are, and each voice has a loudness of its own. Gives samples from -1 to 1; nothing
 * where all is silent.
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

/** A seventh of the size, which a phone has to fetch and keep. */
function toMp3(samples, mp3) {
  mp3.configure({ sampleRate, channels: 1, bitrate: 48 });
  const parts = [];
  // The encoder reserves memory for the longest part that it gets.
  for (let at = 0; at < samples.length; at += sampleRate) {
    parts.push(Buffer.from(mp3.encode([samples.subarray(at, at + sampleRate)])));
  }
  parts.push(Buffer.from(mp3.finalize()));
  return new Uint8Array(Buffer.concat(parts));
}
