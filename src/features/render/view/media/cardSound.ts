import { service } from "../../../../core/state/service";
import { mediaStoreProvider } from "../../../../core/state/services";
import type { MediaStore } from "../../../../platform/MediaStore";
import { type PlayOptions, playSound } from "../../../../platform/playSound";
import type { TtsContentToken } from "../../contentTokens";
import { isFromWeb } from "./mediaReference";
import { readMedia } from "./mediaUrls";

/** Plays a sound from the media store or the web. Resolves when it ends, or when the signal aborts it. */
export interface CardSound {
  play(fileName: string, signal: AbortSignal, options?: PlayOptions): Promise<void>;
}

/** Speaks a passage. Resolves after the last word, or when the signal aborts it. */
export interface CardSpeaker {
  speak(passage: TtsContentToken, signal: AbortSignal, onPlace?: PlayOptions["onPlace"]): Promise<unknown>;
}

function mediaStoreSound(store: MediaStore): CardSound {
  return {
    async play(fileName, signal, options) {
      const sound = isFromWeb(fileName) ? fileName.trim() : await readMedia(store, fileName);
      if (signal.aborted) return;
      if (!sound) throw new Error(`No sound file ${fileName}`);
      await playSound(sound, signal, options);
    },
  };
}

export const cardSoundProvider = service("cardSoundProvider", (get) =>
  mediaStoreSound(get(mediaStoreProvider)),
);
