import { once } from "node:events";
import { Worker } from "node:worker_threads";

interface Utterance {
  /** In SSML. */
  readonly markup: string;
  readonly wordsPerMinute: number;
}

/** Synthesizes one text at a time in a worker thread. A thread that fails or takes too long is replaced. */
export class SpeechWorker {
  private worker: Worker | undefined;
  private previous: Promise<unknown> = Promise.resolve();

  constructor(
    // The build puts this file beside the server, under the same name.
    private readonly script = new URL("./speakWorker.js", import.meta.url),
    private readonly timeoutMs = 15_000,
  ) {}

  speak(utterance: Utterance): Promise<Uint8Array> {
    const sound = this.previous.then(() => this.speakNow(utterance));
    this.previous = sound.catch(() => {});
    return sound;
  }

  private async speakNow(utterance: Utterance): Promise<Uint8Array> {
    this.worker ??= this.start();
    const { worker } = this;
    try {
      worker.postMessage(utterance);
      const [sound] = await once(worker, "message", { signal: AbortSignal.timeout(this.timeoutMs) });
      return sound;
    } catch (error) {
      this.worker = undefined;
      await worker.terminate();
      throw error;
    }
  }

  private start(): Worker {
    const worker = new Worker(this.script);
    // `speakNow` also receives the error. Without a listener here, it would end the process.
    worker.on("error", () => {});
    worker.unref();
    return worker;
  }
}
