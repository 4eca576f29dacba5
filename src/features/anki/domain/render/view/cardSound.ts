import { service } from "../../../../../core/state/service";
import { mediaStoreProvider } from "../../../../../core/state/services";
import type { MediaStore } from "../../../../../platform/MediaStore";
import type { TtsContentToken } from "../contentTokens";
import { readMedia } from "./mediaUrls";

/** Plays a sound file of the collection. The promise ends with the sound, or when the signal stops it. */
export interface CardSound {
  play(fileName: string, signal: AbortSignal): Promise<void>;
}

/** Says a speech passage. The promise ends with the last word, or when the signal stops it. */
export interface CardSpeaker {
  speak(passage: TtsContentToken, signal: AbortSignal): Promise<void>;
}

function mediaStoreSound(store: MediaStore): CardSound {
  return {
    async play(fileName, signal) {
      const blob = await readMedia(store, fileName);
      if (signal.aborted) return;
      if (!blob) throw new Error(`No sound file ${fileName}`);
      const url = URL.createObjectURL(blob);
      const audio = new Audio(url);
      try {
        await new Promise<void>((resolve, reject) => {
          signal.addEventListener("abort", () => resolve());
          audio.addEventListener("ended", () => resolve());
          audio.addEventListener("error", () => reject(new Error(`${fileName} cannot be played`)));
          audio.play().catch(reject);
        });
      } finally {
        audio.pause();
        URL.revokeObjectURL(url);
      }
    },
  };
}

export const cardSoundProvider = service("cardSoundProvider", (get) =>
  mediaStoreSound(get(mediaStoreProvider)),
);

/** Silent until the app has a voice. */
export const cardSpeakerProvider = service<CardSpeaker>("cardSpeakerProvider", () => ({
  speak: () => Promise.resolve(),
}));
