import { MediaFileError, maxMediaFileSize } from "./MediaFileError";

/** The content of a sound file, for drawing it. */
export interface DecodedSound {
  /** In seconds. */
  readonly length: number;
  /** The peak of each short section, from 0 to 1. */
  readonly waveform: readonly number[];
}

/** Throws if the file is too large or cannot be played. Reads only its metadata. */
export async function checkSound(file: Blob): Promise<void> {
  if (file.size > maxMediaFileSize) throw new MediaFileError("tooLarge");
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

/** In samples per second. Enough to show the pause between two words, and ten minutes need only 20 MB. */
const decodedRate = 8000;
const sectionsPerSecond = 40;

export async function decodeSound(file: Blob): Promise<DecodedSound> {
  const context = new OfflineAudioContext(1, 1, decodedRate);
  const sound = await context.decodeAudioData(await file.arrayBuffer());
  const samples = sound.getChannelData(0);
  const step = decodedRate / sectionsPerSecond;
  const waveform = Array.from({ length: Math.ceil(samples.length / step) }, (_, index) => {
    let loudest = 0;
    for (let at = Math.floor(index * step); at < Math.min((index + 1) * step, samples.length); at++)
      loudest = Math.max(loudest, Math.abs(samples[at]!));
    return loudest;
  });
  return { length: sound.duration, waveform: normalizeVolume(waveform) };
}

/** Scales the waveform to its peak. Speech is mostly quiet, and would look like a flat line. */
function normalizeVolume(waveform: number[]): number[] {
  const peak = waveform.reduce((loudest, level) => Math.max(loudest, level), 0);
  return peak > 0.01 ? waveform.map((level) => level / peak) : waveform;
}
