/** The app's own short sounds, from the folder `sound`. */
export interface SoundEffects {
  /**
   * Stops the previous sound. Returns the duration in milliseconds, since a phone that was not touched yet
   * never reports the end of a sound. Returns 0 if the file cannot be played, or was stopped while loading.
   */
  play(fileName: string): Promise<number>;
  stop(): void;
}

let context: AudioContext | undefined;
const openContext = () => {
  context ??= new AudioContext({ latencyHint: "interactive" });
  return context;
};

/** Caches the decoded sounds, so that they start at once. */
export function deviceSoundEffects(): SoundEffects {
  let source: AudioBufferSourceNode | undefined;
  let latestRequest = 0;
  const sounds = new Map<string, Promise<AudioBuffer>>();

  // Opening the phone's audio blocks the page for a moment. So this is done before a tap needs it.
  setTimeout(() => globalThis.requestIdleCallback?.(openContext), 800);

  async function load(audio: AudioContext, fileName: string): Promise<AudioBuffer> {
    const response = await fetch(`sound/${fileName}`);
    if (!response.ok) throw new Error(`${fileName}: ${response.status}`);
    return audio.decodeAudioData(await response.arrayBuffer());
  }

  async function start(fileName: string): Promise<number> {
    latestRequest += 1;
    const request = latestRequest;
    const audio = openContext();
    const sound = sounds.get(fileName) ?? load(audio, fileName);
    sounds.set(fileName, sound);
    const buffer = await sound;
    if (request !== latestRequest) return 0;
    source?.stop();
    source = new AudioBufferSourceNode(audio, { buffer });
    source.connect(audio.destination);
    source.start();
    return buffer.duration * 1000;
  }

  return {
    play: (fileName) =>
      start(fileName).catch((error: unknown) => {
        sounds.delete(fileName);
        console.debug(`[Sound] ${fileName} could not be played`, error);
        return 0;
      }),
    stop() {
      latestRequest += 1;
      source?.stop();
    },
  };
}
