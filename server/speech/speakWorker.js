import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { parentPort } from "node:worker_threads";
import createEspeak from "espeak-ng";

/** Runs as it stands, in a thread of its own: while it speaks, nothing else gets a turn. */

const program = createRequire(import.meta.url)
  .resolve("espeak-ng")
  .replace(/\.js$/, ".wasm");
const compiled = readFile(program).then((bytes) => WebAssembly.compile(bytes));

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
  parentPort.postMessage(FS.readFile("sound"));
});
