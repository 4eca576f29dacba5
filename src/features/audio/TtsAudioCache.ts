/** What a server's voice was asked to say. */
export interface Utterance {
  readonly text: string;
  readonly lang?: string;
  /** The `vcn` of the chosen voice. */
  readonly voice: string;
  readonly speed: number;
  /** It is this voice that the learner wants to hear, and no other. */
  readonly isAudition?: boolean;
}

/** What was said before stays on the device: it sounds at once, and also without a network. */
export interface TtsAudioCache {
  read(utterance: Utterance): Promise<Blob | undefined>;
  /** Whoever chose another voice since still hears the old one without a network. */
  readInAnyVoice(utterance: Utterance): Promise<Blob | undefined>;
  write(utterance: Utterance, sound: Blob): Promise<void>;
  remove(utterance: Utterance): Promise<void>;
  sizeBytes(): Promise<number>;
  clear(): Promise<void>;
}

/** Those that were made first go first. */
const mostUtterances = 3000;

/** The voice stands where a search can pass over it. Speeds that nobody can tell apart share a sound. */
export const keyOf = ({ text, lang = "", voice, speed }: Utterance): string =>
  `/speech/${Math.round(speed * 10)}-${encodeURIComponent(`${lang}-${text}`)}?${new URLSearchParams({ voice })}`;

/** On the request, because the answers of a full cache take seconds to look through. */
const sizeHeader = "X-Size";

export function deviceAudioCache(): TtsAudioCache {
  const name = "speech";
  const open = () => caches.open(name);
  let written = 0;

  async function makeRoom(cache: Cache) {
    const kept = await cache.keys();
    await Promise.all(kept.slice(0, -mostUtterances).map((oldest) => cache.delete(oldest)));
  }

  return {
    read: async (utterance) => (await (await open()).match(keyOf(utterance)))?.blob(),
    readInAnyVoice: async (utterance) =>
      (await (await open()).match(keyOf(utterance), { ignoreSearch: true }))?.blob(),
    async write(utterance, sound) {
      const cache = await open();
      const request = new Request(keyOf(utterance), { headers: { [sizeHeader]: String(sound.size) } });
      await cache.put(request, new Response(sound, { headers: { "Content-Type": sound.type } }));
      // The learner waits for the sound, and not for this.
      if (written % 100 === 0) makeRoom(cache).catch(() => {});
      written += 1;
    },
    async remove(utterance) {
      await (await open()).delete(keyOf(utterance));
    },
    async sizeBytes() {
      const kept = await (await open()).keys();
      return kept.reduce((sum, { headers }) => sum + Number(headers.get(sizeHeader)), 0);
    },
    async clear() {
      await caches.delete(name);
    },
  };
}
