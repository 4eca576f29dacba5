import { Worker } from "node:worker_threads";
import type { Block } from "./ChunkCutter";
import { type FaultKind, faults } from "./faults";

interface ReadingFile {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly ext: string;
}

interface Reading {
  /** Called with what was read next; the rest waits for it. */
  readonly onBlocks: (blocks: readonly Block[]) => Promise<void>;
  readonly signal: AbortSignal;
}

type News = { readonly blocks: Block[] } | { readonly isDone: true } | { readonly fault: FaultKind };

/** Reads one document after the other, each in a thread of its own that ends with it. */
export class DocumentReader {
  waiting = 0;
  private last: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly limits = { memoryMb: 512, unpackedMb: 1500, ms: 3 * 60_000 },
    // The build puts it beside the server under the same name.
    private readonly script = new URL("./readDocument.js", import.meta.url),
  ) {}

  /** Gives why the document could not be read, or nothing once it was. */
  read(file: ReadingFile, reading: Reading): Promise<FaultKind | undefined> {
    this.waiting += 1;
    const result = this.last.then(() => this.readNow(file, reading));
    this.last = result
      .catch(() => {})
      .finally(() => {
        this.waiting -= 1;
      });
    return result;
  }

  private async readNow({ bytes, ext }: ReadingFile, { onBlocks, signal }: Reading) {
    if (signal.aborted) return "lost";
    const worker = new Worker(this.script, {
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
    let watch: NodeJS.Timeout | undefined;
    const fault = await new Promise<FaultKind | undefined>((resolve, reject) => {
      const timer = setTimeout(() => resolve("slow"), this.limits.ms);
      // The limit of a thread leaves out its buffers, and a few megabytes may unpack into as many gigabytes.
      watch = setInterval(() => {
        if (rss() - before > this.limits.unpackedMb * 1e6) resolve("tooLarge");
      }, 250);
      signal.addEventListener("abort", () => resolve("lost"), { once: true });
      worker.on("message", (news: News) => {
        if ("blocks" in news) stored = stored.then(() => onBlocks(news.blocks));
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
