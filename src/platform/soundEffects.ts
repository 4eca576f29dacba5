/** The app's own short sounds, files in the folder "sound". */
export interface SoundEffects {
  /**
   * Ends the one before it. Says how many milliseconds it takes, since a phone that was not touched yet never tells when a
   * sound is over. A file that is missing is silence, and takes none.
   */
  play(fileName: string): Promise<number>;
  stop(): void;
}

let context: AudioContext | undefined;
const open = () => {
  context ??= new AudioContext({ latencyHint: "interactive" });
  return context;
};

/** Keeps the decoded sounds, so that they start at once. */
export function deviceSoundEffects(): SoundEffects {
  let playing: AudioBufferSourceNode | undefined;
  let latest = 0;
  const sounds = new Map<string, Promise<AudioBuffer>>();

  // The page stands still while its first sound opens the phone's audio. It had better do so before a tap waits for it.
  setTimeout(() => globalThis.requestIdleCallback?.(open), 800);

  async function load(audio: AudioContext, fileName: string): Promise<AudioBuffer> {
    const response = await fetch(`sound/${fileName}`);
    if (!response.ok) throw new Error(`${fileName}: ${response.status}`);
    return audio.decodeAudioData(await response.arrayBuffer());
  }

  async function start(fileName: string): Promise<number> {
    latest += 1;
    const own = latest;
    const audio = open();
    const sound = sounds.get(fileName) ?? load(audio, fileName);
    sounds.set(fileName, sound);
    const buffer = await sound;
    if (own !== latest) return 0;
    playing?.stop();
    playing = new AudioBufferSourceNode(audio, { buffer });
    playing.connect(audio.destination);
    playing.start();
    return buffer.duration * 1000;
  }

  return {
    play: (fileName) =>
      start(fileName).catch((error: unknown) => {
        sounds.delete(fileName);
        console.debug(`[Sound] ${fileName} stays silent`, error);
        return 0;
      }),
    stop() {
      latest += 1;
      playing?.stop();
    },
  };
}
