import { once } from "node:events";
import { Worker } from "node:worker_threads";

interface Utterance {
  /** In the language for speech, SSML. */
  readonly markup: string;
  readonly wordsPerMinute: number;
}

/** Speaks one text after the other. A thread that fails or takes too long is replaced for the next one. */
export class SpeechWorker {
  private worker: Worker | undefined;
  private last: Promise<unknown> = Promise.resolve();

  constructor(
    // The build puts it beside the server under the same name.
    private readonly script = new URL("./speakWorker.js", import.meta.url),
    private readonly patienceMs = 15_000,
  ) {}

  speak(utterance: Utterance): Promise<Uint8Array> {
    const sound = this.last.then(() => this.speakNow(utterance));
    this.last = sound.catch(() => {});
    return sound;
  }

  private async speakNow(utterance: Utterance): Promise<Uint8Array> {
    this.worker ??= this.start();
    const { worker } = this;
    try {
      worker.postMessage(utterance);
      const [sound] = await once(worker, "message", { signal: AbortSignal.timeout(this.patienceMs) });
      return sound;
    } catch (error) {
      this.worker = undefined;
      await worker.terminate();
      throw error;
    }
  }

  private start(): Worker {
    const worker = new Worker(this.script);
    // Whoever waits for a text hears of it. Nobody else needs to.
    worker.on("error", () => {});
    worker.unref();
    return worker;
  }
}
