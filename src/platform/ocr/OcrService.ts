import { downloadCache } from "../downloadCache";
import { ocrFiles } from "./ocrFiles";

/** Recognizes text in photos, on the device. */
export interface OcrService {
  /** Whether all files are on the device. */
  isReady(): Promise<boolean>;
  /** Downloads the files for offline use. The progress is a number from 0 to 1. */
  prepare(onProgress: (part: number) => void, signal: AbortSignal): Promise<void>;
  recognize(photo: Blob): Promise<string>;
}

/** In MB, shown before the download. */
export const ocrDownloadSize = Math.round(
  Object.values(ocrFiles).reduce((sum, { size }) => sum + size, 0) / 1_000_000,
);

/** In pixels. Sharp enough for a page of text, and small enough for a phone's memory. */
const maxSide = 2400;

export function deviceOcrService(): OcrService {
  let worker: Worker | undefined;
  let requests = 0;
  const files = Object.values(ocrFiles);
  // The service worker responds to the recognizer's requests from the same cache.
  const cache = downloadCache(
    "text-recognition",
    files.map(({ url }) => url),
  );

  return {
    isReady: async () => (await cache.missing()).length === 0,

    async prepare(onProgress, signal) {
      const missing = await cache.missing();
      const total = files.reduce((sum, { url, size }) => sum + (missing.includes(url) ? size : 0), 0);
      let received = 0;
      const onReceived = (bytes: number) => {
        received += bytes;
        onProgress(Math.min(received / total, 1));
      };
      for (const url of missing) await cache.read(url, { onReceived, signal });
    },

    async recognize(photo) {
      worker ??= new Worker(new URL("./ocrWorker.ts", import.meta.url), { type: "module" });
      const current = worker;
      requests += 1;
      const id = requests;
      const url = URL.createObjectURL(await scaleDown(photo));
      try {
        return await new Promise<string>((resolve, reject) => {
          const onFailure = () => {
            // The worker's code could not be loaded. The next attempt starts a new worker.
            worker = undefined;
            reject(new Error("The text recognition could not start"));
          };
          current.addEventListener("error", onFailure, { once: true });
          current.addEventListener("message", ({ data }) => {
            if (data.id !== id) return;
            current.removeEventListener("error", onFailure);
            if (data.failure) reject(new Error(data.failure));
            else resolve(data.text);
          });
          current.postMessage({ id, url });
        });
      } finally {
        URL.revokeObjectURL(url);
      }
    },
  };
}

async function scaleDown(photo: Blob): Promise<Blob> {
  const bitmap = await createImageBitmap(photo);
  const scale = Math.min(1, maxSide / Math.max(bitmap.width, bitmap.height));
  const canvas = new OffscreenCanvas(bitmap.width * scale, bitmap.height * scale);
  const context = canvas.getContext("2d")!;
  context.imageSmoothingQuality = "high";
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return canvas.convertToBlob({ type: "image/png" });
}
