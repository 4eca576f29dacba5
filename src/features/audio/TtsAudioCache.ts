import type { SpokenText } from "../../platform/SystemVoice";

/** A text to be spoken by a server voice. */
export interface Utterance extends SpokenText {
  /** The `vcn` of the chosen voice. */
  readonly voice: string;
  readonly speed: number;
  /** Whether the learner is trying this voice, so that no other may replace it. */
  readonly isAudition?: boolean;
}

/** Caches synthesized speech on the device, where it plays at once, and also offline. */
export interface TtsAudioCache {
  read(utterance: Utterance): Promise<Blob | undefined>;
  /** For learners who have changed the voice and are now offline: they still hear the previous one. */
  readInAnyVoice(utterance: Utterance): Promise<Blob | undefined>;
  write(utterance: Utterance, sound: Blob): Promise<void>;
  remove(utterance: Utterance): Promise<void>;
  sizeBytes(): Promise<number>;
  clear(): Promise<void>;
}

/** The oldest are deleted first. */
const maxUtterances = 3000;

/** The voice is in the query, which a search can ignore. Speeds that sound the same share one entry. */
export const keyOf = ({ text, nearbyLang = "", lang = nearbyLang, voice, speed }: Utterance): string =>
  `/speech/${Math.round(speed * 10)}-${encodeURIComponent(`${lang}-${text}`)}?${new URLSearchParams({ voice })}`;

/** Stored with the request: reading the responses of a full cache would take seconds. */
const sizeHeader = "X-Size";

export function deviceAudioCache(): TtsAudioCache {
  const name = "speech";
  const open = () => caches.open(name);
  let writeCount = 0;

  async function makeRoom(cache: Cache) {
    const storedRequests = await cache.keys();
    await Promise.all(storedRequests.slice(0, -maxUtterances).map((oldest) => cache.delete(oldest)));
  }

  return {
    read: async (utterance) => (await (await open()).match(keyOf(utterance)))?.blob(),
    readInAnyVoice: async (utterance) =>
      (await (await open()).match(keyOf(utterance), { ignoreSearch: true }))?.blob(),
    async write(utterance, sound) {
      const cache = await open();
      const request = new Request(keyOf(utterance), { headers: { [sizeHeader]: String(sound.size) } });
      await cache.put(request, new Response(sound, { headers: { "Content-Type": sound.type } }));
      // Not awaited, because the learner is waiting for the sound.
      if (writeCount % 100 === 0) makeRoom(cache).catch(() => {});
      writeCount += 1;
    },
    async remove(utterance) {
      await (await open()).delete(keyOf(utterance));
    },
    async sizeBytes() {
      const storedRequests = await (await open()).keys();
      return storedRequests.reduce((sum, { headers }) => sum + Number(headers.get(sizeHeader)), 0);
    },
    async clear() {
      await caches.delete(name);
    },
  };
}
