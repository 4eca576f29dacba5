/** The app's own short sounds, files in the folder "sound". */
export interface SoundEffects {
  /** Ends the one before it. A file that is missing is silence. */
  play(fileName: string): void;
}

/** Keeps the decoded sounds, so that they start at once. */
export function deviceSoundEffects(folder = "sound/"): SoundEffects {
  let context: AudioContext | undefined;
  let playing: AudioBufferSourceNode | undefined;
  let latest = 0;
  const sounds = new Map<string, Promise<AudioBuffer>>();

  const open = () => {
    context ??= new AudioContext({ latencyHint: "interactive" });
    return context;
  };
  // The page stands still while its first sound opens the phone's audio. It had better do so before a tap waits for it.
  setTimeout(() => globalThis.requestIdleCallback?.(open), 800);

  async function load(audio: AudioContext, fileName: string): Promise<AudioBuffer> {
    const response = await fetch(folder + fileName);
    if (!response.ok) throw new Error(`${fileName}: ${response.status}`);
    return audio.decodeAudioData(await response.arrayBuffer());
  }

  async function start(fileName: string) {
    latest += 1;
    const own = latest;
    const audio = open();
    const sound = sounds.get(fileName) ?? load(audio, fileName);
    sounds.set(fileName, sound);
    const buffer = await sound;
    if (own !== latest) return;
    playing?.stop();
    playing = new AudioBufferSourceNode(audio, { buffer });
    playing.connect(audio.destination);
    playing.start();
  }

  return {
    play(fileName) {
      start(fileName).catch((error: unknown) => {
        sounds.delete(fileName);
        console.debug(`[Sound] ${fileName} stays silent`, error);
      });
    },
  };
}
