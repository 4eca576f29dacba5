import type { ApiClient } from "../../core/net/ApiClient";
import { type SpeechVoice, speechVoices, synthesizeSpeech } from "../../core/net/contract/voices";
import { serverOrigin } from "../../core/net/serverPaths";
import { languageOfText } from "../../core/text/languageOfText";
import type { SpokenText } from "../../platform/SystemVoice";
import { primaryLanguageSubtag } from "./languageNames";
import type { Utterance } from "./TtsAudioCache";

export type SynthesizeSpeech = (utterance: Utterance) => Promise<Blob>;

type Client = Pick<ApiClient, "call" | "open">;

/** In milliseconds. After this, the learner has moved on, and the phone's own voice is better than none. */
const timeouts = { response: 8000, chunk: 5000 };

export async function fetchVoices(client: Client, signal?: AbortSignal): Promise<SpeechVoice[]> {
  const options = { signal, timeouts: { response: 4000, chunk: 4000 }, isBackground: true };
  return (await client.call(speechVoices, {}, options)).items;
}

/** Caches the list of voices. A failure is not cached, so that the next call tries again. */
export function rememberVoices(client: Client): () => Promise<readonly SpeechVoice[]> {
  let cachedVoices: Promise<readonly SpeechVoice[]> | undefined;
  return () => {
    cachedVoices ??= fetchVoices(client).catch((error) => {
      cachedVoices = undefined;
      throw error;
    });
    return cachedVoices;
  };
}

/** Whether the server has only robotic voices. The phone's own voice is better than these. */
export const areRobotic = (voices: readonly SpeechVoice[]) =>
  voices.length > 0 && voices.every((voice) => voice.is_robotic === 1);

export const languageOf = ({ lang, text, nearbyLang }: SpokenText) =>
  lang ?? languageOfText(text) ?? nearbyLang;

/**
 * Returns the language in which the phone's own voice reads a text. Letters alone do not distinguish French from
 * English, so the server voice that the learner has chosen counts. Its name begins with its language: "fr-FR-female".
 */
export function phoneLanguageOf(spoken: SpokenText, chosenVoice: string): string | undefined {
  const language = languageOf(spoken);
  const [chosenLanguage] = chosenVoice.match(/^[a-z]{2,3}(?=-[A-Z]{2}\b)/) ?? [];
  if (spoken.lang || !language || !chosenLanguage) return language;
  return scriptOf(chosenLanguage) === scriptOf(language) ? chosenLanguage : language;
}

/**
 * Returns the chosen voice if it speaks the language, or else another one that does. Throws if there is none:
 * a word that is read by the rules of another language is learned wrongly.
 */
function voiceFor(utterance: Utterance, voices: readonly SpeechVoice[]): string {
  const { voice: chosenVoice, lang } = utterance;
  const textLanguage = primaryLanguageSubtag(languageOf(utterance) ?? "");
  if (!textLanguage || voices.length === 0) return chosenVoice;
  // Voices without a language are multilingual.
  const fluentVoices = voices.filter(
    ({ language }) => !language || primaryLanguageSubtag(language) === textLanguage,
  );
  // Letters alone do not distinguish French from English. In this case, the learner's choice counts.
  const canRead = (voice: SpeechVoice) =>
    fluentVoices.includes(voice) || (!lang && scriptOf(voice.language) === scriptOf(textLanguage));
  const voice =
    voices.find((one) => one.vcn === chosenVoice && canRead(one)) ??
    fluentVoices.find((one) => one.is_default === 1) ??
    fluentVoices[0];
  if (!voice) throw new Error(`The server has no voice for the language "${textLanguage}"`);
  return voice.vcn;
}

function scriptOf(language: string): string | undefined {
  const tag = primaryLanguageSubtag(language);
  return /^[a-z]{2,3}$/.test(tag) ? new Intl.Locale(tag).maximize().script : undefined;
}

/** Returns a function that synthesizes a text on the server and downloads the sound. */
export function serverSynthesis(client: Client, voices = rememberVoices(client)): SynthesizeSpeech {
  return async (utterance) => {
    const availableVoices = await voices().catch((error) => {
      // The server would guess the language by the letters, and read French as English.
      const { text, lang } = utterance;
      if (lang && primaryLanguageSubtag(lang) !== languageOfText(text)) throw error;
      return [];
    });
    const { text, speed } = utterance;
    const options = { timeouts, isBackground: true };
    const request = { text, speed, voice: voiceFor(utterance, availableVoices) };
    const { audio_url: soundUrl } = await client.call(synthesizeSpeech, request, options);
    if (!soundUrl) throw new Error("The server returned no URL for the sound");
    // The sound may be on another host. The client decides which hosts get the login.
    const { href, protocol } = new URL(soundUrl, serverOrigin);
    if (!/^https?:$/.test(protocol))
      throw new Error(`The server returned a URL with the protocol ${protocol}`);
    const answer = await client.open({ method: "GET", path: href, ...options });
    const sound = new Blob([(await answer.bytes()) as Uint8Array<ArrayBuffer>], { type: answer.type });
    // Public Wi-Fi networks respond to every request with their login page.
    if (sound.size === 0 || /^text\/|json|html/.test(sound.type))
      throw new Error("The server returned something other than a sound");
    return sound;
  };
}
