import { largestMediaFile, MediaFileError } from "./MediaFileError";

/** What is heard in a sound file, as numbers. */
export interface DecodedSound {
  /** Seconds. */
  readonly length: number;
  /** The loudest moment of each short stretch, from 0 to 1. */
  readonly waveform: readonly number[];
}

/** Refuses what no card can play. Only the head of the file is read for it. */
export async function checkSound(file: Blob): Promise<void> {
  if (file.size > largestMediaFile) throw new MediaFileError("tooLarge");
  const url = URL.createObjectURL(file);
  const audio = new Audio();
  try {
    await new Promise((resolve, reject) => {
      audio.onloadedmetadata = resolve;
      audio.onerror = () => reject(new MediaFileError("notASound"));
      audio.preload = "metadata";
      audio.src = url;
    });
  } finally {
    audio.removeAttribute("src");
    URL.revokeObjectURL(url);
  }
}

/** Enough to see a pause between two words; and ten minutes of it need no more than 20 MB. */
const decodedRate = 8000;
const stretchesPerSecond = 40;

export async function decodeSound(file: Blob): Promise<DecodedSound> {
  const context = new OfflineAudioContext(1, 1, decodedRate);
  const sound = await context.decodeAudioData(await file.arrayBuffer());
  const samples = sound.getChannelData(0);
  const step = decodedRate / stretchesPerSecond;
  const waveform = Array.from({ length: Math.ceil(samples.length / step) }, (_, index) => {
    let loudest = 0;
    for (let at = Math.floor(index * step); at < Math.min((index + 1) * step, samples.length); at++)
      loudest = Math.max(loudest, Math.abs(samples[at]!));
    return loudest;
  });
  return { length: sound.duration, waveform: louder(waveform) };
}

/** Speech into a phone is mostly quiet; drawn as it is, it would be a flat line. */
function louder(waveform: number[]): number[] {
  const peak = waveform.reduce((loudest, level) => Math.max(loudest, level), 0);
  return peak > 0.01 ? waveform.map((level) => level / peak) : waveform;
}
