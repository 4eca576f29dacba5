/** What a server's voice was asked to say. */
export interface Utterance {
  readonly text: string;
  readonly lang?: string;
  /** The `vcn` of the chosen voice. */
  readonly voice: string;
  readonly speed: number;
}

/** What was said before stays on the device: it sounds at once, and also without a network. */
export interface TtsAudioCache {
  read(utterance: Utterance): Promise<Blob | undefined>;
  write(utterance: Utterance, sound: Blob): Promise<void>;
  remove(utterance: Utterance): Promise<void>;
  sizeBytes(): Promise<number>;
  clear(): Promise<void>;
}

/** Those that were made first go first. */
const mostUtterances = 3000;

/** Speeds that nobody can tell apart share a sound. */
export const keyOf = ({ text, lang = "", voice, speed }: Utterance): string =>
  `/speech?${new URLSearchParams({ text, lang, voice, speed: String(Math.round(speed * 10)) })}`;

export function deviceAudioCache(): TtsAudioCache {
  const name = "speech";
  const open = () => caches.open(name);
  return {
    read: async (utterance) => (await (await open()).match(keyOf(utterance)))?.blob(),
    async write(utterance, sound) {
      const cache = await open();
      const headers = { "Content-Type": sound.type, "Content-Length": String(sound.size) };
      await cache.put(keyOf(utterance), new Response(sound, { headers }));
      const kept = await cache.keys();
      await Promise.all(kept.slice(0, -mostUtterances).map((oldest) => cache.delete(oldest)));
    },
    async remove(utterance) {
      await (await open()).delete(keyOf(utterance));
    },
    async sizeBytes() {
      const sizes = (await (await open()).matchAll()).map(({ headers }) => headers.get("Content-Length"));
      return sizes.reduce((sum, size) => sum + Number(size), 0);
    },
    async clear() {
      await caches.delete(name);
    },
  };
}
