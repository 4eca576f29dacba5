import { Worker } from "node:worker_threads";
import { Turns } from "../turns/Turns";
import { type Asker, whoAsks } from "../turns/whoAsks";
import type { Chunk } from "./Chunk";
import { type FaultKind, faults } from "./faults";

export interface ReadingFile {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly ext: string;
}

interface Reading {
  /** Called with what was read next; the rest waits for it. */
  readonly onChunks: (chunks: readonly Chunk[]) => Promise<void>;
  readonly signal: AbortSignal;
}

type News = { readonly chunks: Chunk[] } | { readonly isDone: true } | { readonly fault: FaultKind };

/** Ten accounts with a slow document each would keep all others waiting for half an hour. */
const longestAmongOthersMs = 30_000;

/** Reads one document after the other, each in a thread of its own that ends with it. */
export class DocumentReader {
  /** In bytes: they are in memory until it is their turn. */
  waiting = 0;
  private readonly turns = new Turns(1);

  constructor(private readonly limits = { memoryMb: 512, unpackedMb: 1500, ms: 3 * 60_000 }) {}

  /** Gives why the document could not be read, or nothing once it was. */
  async read(file: ReadingFile, reading: Reading): Promise<FaultKind | undefined> {
    const who = whoAsks();
    const size = file.bytes.length;
    this.waiting += size;
    try {
      await this.turns.begin(who, reading.signal);
    } catch {
      // It was deleted meanwhile.
      return "lost";
    } finally {
      this.waiting -= size;
    }
    try {
      return await this.readNow(who, file, reading);
    } finally {
      this.turns.end();
    }
  }

  private async readNow(who: Asker, { bytes, ext }: ReadingFile, { onChunks, signal }: Reading) {
    if (signal.aborted) return "lost";
    // The build puts it beside the server under the same name.
    const worker = new Worker(new URL("./readDocument.js", import.meta.url), {
      workerData: { bytes, ext },
      transferList: [bytes.buffer],
      resourceLimits: { maxOldGenerationSizeMb: this.limits.memoryMb },
      // What a library has to say about a stranger's file is of no use in our log.
      stdout: true,
      stderr: true,
    });
    let stored: Promise<void> = Promise.resolve();
    const { rss } = process.memoryUsage;
    const before = rss();
    const begin = performance.now();
    let watch: NodeJS.Timeout | undefined;
    const fault = await new Promise<FaultKind | undefined>((resolve, reject) => {
      const timer = setTimeout(() => resolve("slow"), this.limits.ms);
      // The limit of a thread leaves out its buffers, and a few megabytes may unpack into as many gigabytes.
      watch = setInterval(() => {
        if (rss() - before > this.limits.unpackedMb * 1e6) resolve("tooLarge");
        const isSlow = performance.now() - begin > longestAmongOthersMs;
        if (isSlow && this.turns.isWantedByOthers(who)) resolve("slow");
      }, 250);
      signal.addEventListener("abort", () => resolve("lost"), { once: true });
      worker.on("message", (news: News) => {
        if ("chunks" in news) stored = stored.then(() => onChunks(news.chunks));
        else resolve("fault" in news ? news.fault : undefined);
        stored.catch(reject);
      });
      worker.on("error", (error) =>
        resolve("code" in error && error.code === "ERR_WORKER_OUT_OF_MEMORY" ? "tooLarge" : "unreadable"),
      );
      worker.on("exit", () => {
        clearTimeout(timer);
        resolve("unreadable");
      });
    }).finally(() => {
      clearInterval(watch);
      return worker.terminate();
    });
    await stored;
    return fault !== undefined && fault in faults ? fault : fault && "unreadable";
  }
}
