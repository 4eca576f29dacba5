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

parentPort.on("message", async ({ text, voice, wordsPerMinute }) => {
  const module = await compiled;
  // It is a program for the command line: each text is one run, with a small file system that is gone afterwards.
  const { FS } = await createEspeak({
    print() {},
    printErr() {},
    instantiateWasm(imports, done) {
      WebAssembly.instantiate(module, imports).then((instance) => done(instance, module));
      return {};
    },
    preRun: [({ FS }) => FS.writeFile("text", text)],
    arguments: ["-v", voice, "-s", String(wordsPerMinute), "-f", "text", "-w", "sound"],
  });
  const samples = new Int16Array(FS.readFile("sound").slice(headLength).buffer);
  const isSilent = samples.every((sample) => sample === 0);
  parentPort.postMessage(isSilent ? new Uint8Array() : toMp3(samples, await encoder));
});

/** A seventh of the size, which a phone has to fetch and keep. */
function toMp3(samples, mp3) {
  mp3.configure({ sampleRate, channels: 1, bitrate: 48 });
  const parts = [];
  // The encoder reserves memory for the longest part that it gets.
  for (let at = 0; at < samples.length; at += sampleRate) {
    const second = Float32Array.from(samples.subarray(at, at + sampleRate), (sample) => sample / 32768);
    parts.push(Buffer.from(mp3.encode([second])));
  }
  parts.push(Buffer.from(mp3.finalize()));
  return new Uint8Array(Buffer.concat(parts));
}
