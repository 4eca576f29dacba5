import { createHash } from "node:crypto";
import { readUpTo } from "../core/readUpTo";
import type { SpeechServiceSettings } from "../settings/speechSettings";
import { type SpeechProvider, samples, type Voice } from "./SpeechProvider";
import { soundType } from "./soundType";

function describe(vcn: string, index: number): Voice {
  // Many services name their voices by language, such as en-GB-Sonia. Other voices read any language.
  const language = vcn.match(/^[a-z]{2,3}-[A-Z]{2}(?=-)/)?.[0];
  const sample = language?.startsWith("zh")
    ? samples.zh
    : language?.startsWith("en")
      ? samples.en
      : undefined;
  return {
    vcn,
    name: vcn,
    language: language ?? "",
    gender: "other",
    sample_text: sample ?? `${samples.zh} ${samples.en}`,
    is_default: index === 0 ? 1 : 0,
    locale_i18n: language ? {} : { zh: "多种语言", en: "Many languages" },
  };
}

/** In bytes. Enough for an hour of speech. */
const maxSoundSize = 32 * 1024 * 1024;

/** A client for the widespread API at `/v1/audio/speech`. */
export function speechService({ url, key, model, voices }: SpeechServiceSettings): SpeechProvider {
  return {
    name: createHash("sha256").update(`${url} ${model}`).digest("hex"),
    voices: voices.map(describe),
    atOnce: 10,
    voiceFor: (_text, vcn) => (voices.includes(vcn) ? vcn : voices[0]!),
    async speak(text, voice, speed) {
      const response = await fetch(url, {
        method: "POST",
        headers: { "Content-Type": "application/json", ...(key && { Authorization: `Bearer ${key}` }) },
        body: JSON.stringify({ model, input: text, voice, speed, response_format: "mp3" }),
        signal: AbortSignal.timeout(30_000),
      }).catch((error) => {
        // The message of a network error may contain the address or the key.
        throw new Error(`The speech service cannot be reached (${error.cause?.code ?? error.name})`);
      });
      if (!response.ok) {
        await response.body?.cancel();
        throw new Error(`The speech service responded with status ${response.status}`);
      }
      const sound = await readUpTo(maxSoundSize, response);
      if (!soundType(sound)) throw new Error("The speech service sent no sound file");
      return sound;
    },
  };
}
