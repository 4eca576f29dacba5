import { type InstallErrorKind, InstallFailure } from "./InstallFailure";

export interface InstallRequest {
  readonly url: string;
  /** The digest of the package. An empty one is not checked. */
  readonly md5: string;
  /** The folder for this model. */
  readonly dirName: string;
  /** The name of the package's file during the download. */
  readonly packageName: string;
}

export type InstallMessage =
  | { readonly received: number; readonly total: number }
  | { readonly waits: true }
  | { readonly verifies: true }
  | { readonly done: true }
  | { readonly errorKind: InstallErrorKind; readonly message: string };

/** Installs a model to its folder. After an interruption, the next call continues the download. */
export function installModel(
  request: InstallRequest,
  { onMessage, signal }: { onMessage: (message: InstallMessage) => void; signal: AbortSignal },
): Promise<void> {
  return new Promise((resolve, reject) => {
    // An abort in the past sends no event.
    signal.throwIfAborted();
    const worker = new Worker(new URL("./installWorker.ts", import.meta.url), { type: "module" });
    const end = (finish: () => void) => {
      worker.terminate();
      finish();
    };
    signal.addEventListener("abort", () => end(() => reject(signal.reason)));
    worker.addEventListener("error", ({ message }) =>
      end(() => reject(new InstallFailure("download", `Could not start the install worker: ${message}`))),
    );
    worker.addEventListener("message", ({ data }: MessageEvent<InstallMessage>) => {
      if ("done" in data) end(resolve);
      else if ("errorKind" in data) end(() => reject(new InstallFailure(data.errorKind, data.message)));
      else onMessage(data);
    });
    worker.postMessage(request);
  });
}
