import { createHash } from "node:crypto";
import { join } from "node:path";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { maxSpeechLength, speechVoices, synthesizeSpeech } from "../../src/core/net/contract/voices";
import type { Text } from "../../src/core/text/Text";
import { ConcurrencyLimit } from "../core/ConcurrencyLimit";
import { Refusal, tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import { defineFeature } from "../core/ServerFeature";
import { serverLog } from "../core/serverLog";
import { currentCaller } from "../queue/currentCaller";
import { espeakVoices } from "./espeakVoices";
import { SpeechCache } from "./SpeechCache";
import { SpeechQueue } from "./SpeechQueue";
import { soundType } from "./soundType";
import { speechService } from "./speechService";

const texts = {
  tooLong: {
    zh: `一次最多朗读 ${maxSpeechLength} 个字符`,
    en: `Up to ${maxSpeechLength} characters can be read aloud at once`,
  },
  tooMany: {
    zh: "朗读请求过多，请稍后再试",
    en: "Too many requests to read aloud. Please try again later.",
  },
  silent: { zh: "这段文字没有可以朗读的内容", en: "There's nothing in this text to read aloud" },
  failed: { zh: "语音服务暂不可用", en: "The voice service is unavailable right now" },
} satisfies Record<string, Text>;

/** Limits how many texts are in progress or waiting. Cached ones do not count. */
const maxWaiting = { perCaller: 8, perNetwork: 500, total: 1000 };
/** Rate limit for texts that are not cached: the operator may pay for each. Phones can share an address. */
const textsAnHour = { network: 10_000, caller: 2000 };

const folder = "/uploads/speech/";

export const voices = defineFeature<AttemptTables>({
  name: "voices",
  migrations: {},
  serve(api, { database, settings, now }) {
    const provider = settings.speechService ? speechService(settings.speechService) : espeakVoices();
    const queue = new SpeechQueue(provider.atOnce);
    const waitingTexts = new ConcurrencyLimit(maxWaiting, () => tooManyRequests(texts.tooMany));
    const cache = new SpeechCache(join(settings.dataFolder, "speech"));
    /** By digest. Parallel requests for the same text share one synthesis. */
    const inProgress = new Map<string, Promise<void>>();

    async function synthesize(digest: string, text: string, voice: string, speed: number) {
      const sound = await provider.speak(text, voice, speed).catch((error) => {
        serverLog.error("Speech synthesis failed", error);
        throw new Refusal(apiCodes.notReady, texts.failed, { status: 503 });
      });
      if (sound.length === 0) throw new Refusal(apiCodes.badRequest, texts.silent, { status: 400 });
      await cache.keep(digest, sound);
    }

    async function enqueue(digest: string, length: number, work: () => Promise<void>): Promise<void> {
      const key = currentCaller();
      const release = waitingTexts.acquire(key);
      const synthesis = (async () => {
        if (await exceedsRateLimit("speech", { database, now: now(), limit: textsAnHour }))
          throw tooManyRequests(texts.tooMany);
        await queue.run(key.caller, length, work);
      })();
      inProgress.set(digest, synthesis);
      try {
        await synthesis;
      } finally {
        inProgress.delete(digest);
        release();
      }
    }

    api.handle(synthesizeSpeech, async ({ text, voice: requestedVoice, speed: exactSpeed }) => {
      if (text.length > maxSpeechLength) throw new Refusal(apiCodes.tooLarge, texts.tooLong, { status: 413 });
      const voice = provider.voiceFor(text, requestedVoice);
      const speed = Math.round(exactSpeed * 10) / 10;
      const digest = createHash("sha256")
        .update(JSON.stringify([provider.name, voice, speed, text]))
        .digest("hex");
      if (!(await cache.has(digest))) {
        const work = () => synthesize(digest, text, voice, speed);
        await (inProgress.get(digest) ?? enqueue(digest, text.length / speed, work));
      }
      return { audio_url: folder + digest, audio_hash: digest };
    });

    api.handle(speechVoices, () => ({ items: provider.voices }));

    api.http.get(`${folder}:digest`, async (context) => {
      const sound = await cache.read(context.req.param("digest"));
      const type = sound && soundType(new Uint8Array(await sound.slice(0, 12).arrayBuffer()));
      if (!type) return context.notFound();
      return context.body(sound.stream(), 200, {
        "Content-Length": String(sound.size),
        "Content-Type": type,
        "Cache-Control": "private, max-age=31536000, immutable",
      });
    });
  },
});
