import { MediaAccessError } from "../openMediaStream";
import { listenToMicrophone } from "./listenToMicrophone";
import type { WorkerNews, WorkerOrder } from "./modelWorker";
import type { SttErrorKind, SttEvent, SttRecognizer } from "./SttRecognizer";
import { VoiceModelError } from "./VoiceModelError";

/** Speech recognition with a voice model on the device. No sound leaves the phone. */
export async function openModelRecognizer({ name }: FileSystemDirectoryHandle): Promise<SttRecognizer> {
  const worker = new Worker(new URL("./modelWorker.ts", import.meta.url), { type: "module" });
  const order = (what: WorkerOrder, moved: Transferable[] = []) => worker.postMessage(what, moved);
  const next = <Wanted extends WorkerNews>(isWanted: (news: WorkerNews) => news is Wanted) =>
    new Promise<Wanted>((resolve, reject) => {
      const stop = new AbortController();
      const { signal } = stop;
      const end = (finish: () => void) => {
        stop.abort();
        finish();
      };
      worker.addEventListener(
        "message",
        ({ data }: MessageEvent<WorkerNews>) => {
          if (isWanted(data)) end(() => resolve(data));
          else if ("failure" in data)
            end(() => reject(new VoiceModelError(data.failure, data.isCorrupted ?? false)));
        },
        { signal },
      );
      worker.addEventListener(
        "error",
        ({ message }) => end(() => reject(new VoiceModelError(message, false))),
        { signal },
      );
    });

  const opening = next((news): news is Extract<WorkerNews, { opened: unknown }> => "opened" in news);
  order({ open: name });
  const { sampleRate } = await opening
    .then(({ opened }) => opened)
    .catch((error) => {
      worker.terminate();
      throw error;
    });

  let level = 0;
  let stopMicrophone: (() => void) | undefined;
  let tell: (event: SttEvent) => void = () => {};
  /** The number of the current recording. A microphone that opens for an earlier one is closed at once. */
  let take = 0;
  const freeMicrophone = () => {
    take += 1;
    stopMicrophone?.();
    stopMicrophone = undefined;
    level = 0;
  };
  const fail = (errorKind: SttErrorKind) => {
    freeMicrophone();
    tell({ kind: "error", errorKind });
  };
  worker.addEventListener("message", ({ data }: MessageEvent<WorkerNews>) => {
    if ("partial" in data) tell({ kind: "partial", text: data.partial });
    else if ("finalText" in data) tell({ kind: "finalText", text: data.finalText });
    else if ("failure" in data) fail("failed");
  });
  worker.addEventListener("error", () => fail("failed"));

  return {
    async start(onEvent) {
      freeMicrophone();
      const own = take;
      tell = onEvent;
      try {
        const stop = await listenToMicrophone({
          sampleRate,
          onSound(samples) {
            if (own !== take) return;
            level = samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0);
            order({ samples }, [samples.buffer]);
          },
          onLost: () => own === take && fail("busy"),
        });
        if (own !== take) {
          stop();
          return false;
        }
        stopMicrophone = stop;
        return true;
      } catch (error) {
        if (own === take) fail(error instanceof MediaAccessError ? error.kind : "failed");
        return false;
      }
    },
    async stop() {
      const wasListening = stopMicrophone !== undefined;
      freeMicrophone();
      if (!wasListening) return;
      const ended = next((news): news is Extract<WorkerNews, { ended: true }> => "ended" in news);
      order({ end: true });
      await ended;
    },
    level: () => level,
    release() {
      freeMicrophone();
      worker.terminate();
    },
  };
}
