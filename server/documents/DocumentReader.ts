import { Worker } from "node:worker_threads";
import { type CallerKey, currentCaller } from "../queue/currentCaller";
import { FairQueue } from "../queue/FairQueue";
import type { Chunk } from "./Chunk";
import { type DocumentErrorKind, documentErrors } from "./documentErrors";

export interface ReadingFile {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly ext: string;
}

interface Reading {
  /** Called with the next chunks. Reading continues when the promise resolves. */
  readonly onChunks: (chunks: readonly Chunk[]) => Promise<void>;
  readonly signal: AbortSignal;
}

type WorkerMessage =
  { readonly chunks: Chunk[] } | { readonly isDone: true } | { readonly fault: DocumentErrorKind };

/**
 * While others wait, a slow document is cancelled after this time. Otherwise, ten accounts with slow
 * documents would keep them waiting for half an hour.
 */
const maxMsWhileOthersWait = 30_000;

/** Parses one document at a time. Each has a worker thread of its own, which is terminated afterwards. */
export class DocumentReader {
  /** The total size of the waiting documents, in bytes. They are kept in memory. */
  waiting = 0;
  private readonly queue = new FairQueue(1);

  constructor(private readonly limits = { memoryMb: 512, unpackedMb: 1500, ms: 3 * 60_000 }) {}

  /** Returns why the document could not be read, or `undefined` on success. */
  async read(file: ReadingFile, reading: Reading): Promise<DocumentErrorKind | undefined> {
    const caller = currentCaller();
    const size = file.bytes.length;
    this.waiting += size;
    try {
      await this.queue.acquire(caller, reading.signal);
    } catch {
      // The document was deleted while it was waiting.
      return "lost";
    } finally {
      this.waiting -= size;
    }
    try {
      return await this.readNow(caller, file, reading);
    } finally {
      this.queue.release();
    }
  }

  private async readNow(caller: CallerKey, { bytes, ext }: ReadingFile, { onChunks, signal }: Reading) {
    if (signal.aborted) return "lost";
    // The build puts this file beside the server, under the same name.
    const worker = new Worker(new URL("./readDocument.js", import.meta.url), {
      workerData: { bytes, ext },
      transferList: [bytes.buffer],
      resourceLimits: { maxOldGenerationSizeMb: this.limits.memoryMb },
      // Keeps warnings of the parsing libraries out of the server's log.
      stdout: true,
      stderr: true,
    });
    let storedChunks: Promise<void> = Promise.resolve();
    const { rss } = process.memoryUsage;
    const rssBefore = rss();
    const startedAt = performance.now();
    let watch: NodeJS.Timeout | undefined;
    const fault = await new Promise<DocumentErrorKind | undefined>((resolve, reject) => {
      const timer = setTimeout(() => resolve("slow"), this.limits.ms);
      // `resourceLimits` ignores buffers, and a few megabytes can unpack to gigabytes (zip bomb).
      watch = setInterval(() => {
        if (rss() - rssBefore > this.limits.unpackedMb * 1e6) resolve("tooLarge");
        const isSlow = performance.now() - startedAt > maxMsWhileOthersWait;
        if (isSlow && this.queue.hasOthersWaiting(caller)) resolve("slow");
      }, 250);
      signal.addEventListener("abort", () => resolve("lost"), { once: true });
      worker.on("message", (message: WorkerMessage) => {
        if ("chunks" in message) storedChunks = storedChunks.then(() => onChunks(message.chunks));
        else resolve("fault" in message ? message.fault : undefined);
        storedChunks.catch(reject);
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
    await storedChunks;
    return fault !== undefined && fault in documentErrors ? fault : fault && "unreadable";
  }
}
