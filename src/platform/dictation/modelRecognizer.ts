import { MediaAccessError } from "../openMediaStream";
import { listenToMicrophone } from "./listenToMicrophone";
import type { WorkerMessage, WorkerRequest } from "./modelWorker";
import type { SttErrorKind, SttEvent, SttRecognizer } from "./SttRecognizer";
import { VoiceModelError } from "./VoiceModelError";

/** Speech recognition with a voice model on the device. No sound leaves the phone. */
export async function openModelRecognizer({ name }: FileSystemDirectoryHandle): Promise<SttRecognizer> {
  const worker = new Worker(new URL("./modelWorker.ts", import.meta.url), { type: "module" });
  const send = (request: WorkerRequest, transferables: Transferable[] = []) =>
    worker.postMessage(request, transferables);
  const waitFor = <Message extends WorkerMessage>(isMatch: (message: WorkerMessage) => message is Message) =>
    new Promise<Message>((resolve, reject) => {
      const stop = new AbortController();
      const { signal } = stop;
      const end = (finish: () => void) => {
        stop.abort();
        finish();
      };
      worker.addEventListener(
        "message",
        ({ data }: MessageEvent<WorkerMessage>) => {
          if (isMatch(data)) end(() => resolve(data));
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

  const opening = waitFor(
    (message): message is Extract<WorkerMessage, { opened: unknown }> => "opened" in message,
  );
  send({ open: name });
  const { sampleRate } = await opening
    .then(({ opened }) => opened)
    .catch((error) => {
      worker.terminate();
      throw error;
    });

  let level = 0;
  let stopMicrophone: (() => void) | undefined;
  let report: (event: SttEvent) => void = () => {};
  /** The number of the current recording. A microphone that opens for an earlier one is closed at once. */
  let recordingId = 0;
  const freeMicrophone = () => {
    recordingId += 1;
    stopMicrophone?.();
    stopMicrophone = undefined;
    level = 0;
  };
  const fail = (errorKind: SttErrorKind) => {
    freeMicrophone();
    report({ kind: "error", errorKind });
  };
  worker.addEventListener("message", ({ data }: MessageEvent<WorkerMessage>) => {
    if ("partial" in data) report({ kind: "partial", text: data.partial });
    else if ("finalText" in data) report({ kind: "finalText", text: data.finalText });
    else if ("failure" in data) fail("failed");
  });
  worker.addEventListener("error", () => fail("failed"));

  return {
    async start(onEvent) {
      freeMicrophone();
      const ownId = recordingId;
      report = onEvent;
      try {
        const stop = await listenToMicrophone({
          sampleRate,
          onSound(samples) {
            if (ownId !== recordingId) return;
            level = samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0);
            send({ samples }, [samples.buffer]);
          },
          onLost: () => ownId === recordingId && fail("busy"),
        });
        if (ownId !== recordingId) {
          stop();
          return false;
        }
        stopMicrophone = stop;
        return true;
      } catch (error) {
        if (ownId === recordingId) fail(error instanceof MediaAccessError ? error.kind : "failed");
        return false;
      }
    },
    async stop() {
      const wasListening = stopMicrophone !== undefined;
      freeMicrophone();
      if (!wasListening) return;
      const ended = waitFor(
        (message): message is Extract<WorkerMessage, { ended: true }> => "ended" in message,
      );
      send({ end: true });
      await ended;
    },
    level: () => level,
    release() {
      freeMicrophone();
      worker.terminate();
    },
  };
}
