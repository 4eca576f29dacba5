import { requestAudioFocus } from "./audioFocus";
import { unloadSound } from "./playSound";

/** Plays a file while the learner edits it. */
export interface SoundPlayer {
  /** Starts at a position in seconds. */
  play(from: number): Promise<void>;
  pause(): void;
  close(): void;
}

export interface SoundPlayerReports {
  onPosition(seconds: number): void;
  /** Also called when another sound of the app interrupts this one. */
  onEnd(): void;
}

export type OpenSoundPlayer = (file: Blob, reports: SoundPlayerReports) => SoundPlayer;

export const openDevicePlayer: OpenSoundPlayer = (file, { onPosition, onEnd }) => {
  const url = URL.createObjectURL(file);
  const audio = new Audio(url);
  let frame = 0;
  // `timeupdate` fires four times a second, which is too late for the end of a selection.
  const follow = () => {
    if (audio.paused) return;
    onPosition(audio.currentTime);
    frame = requestAnimationFrame(follow);
  };
  audio.addEventListener("timeupdate", () => !audio.paused && onPosition(audio.currentTime));
  audio.addEventListener("ended", onEnd);
  const silence = () => {
    if (audio.paused) return;
    audio.pause();
    onEnd();
  };
  return {
    async play(from) {
      requestAudioFocus(silence);
      audio.currentTime = from;
      await audio.play();
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(follow);
    },
    pause: () => audio.pause(),
    close() {
      cancelAnimationFrame(frame);
      unloadSound(audio);
      URL.revokeObjectURL(url);
    },
  };
};
