import type { ApiClient } from "../../core/net/ApiClient";
import { type SpeechVoice, speechVoices, synthesizeSpeech } from "../../core/net/contract/voices";
import { serverOrigin } from "../../core/net/serverPaths";
import { languageOfText } from "../../core/text/languageOfText";
import { primaryLanguageSubtag } from "./languageNames";
import type { Utterance } from "./TtsAudioCache";

export type SynthesizeSpeech = (utterance: Utterance) => Promise<Blob>;

type Client = Pick<ApiClient, "call" | "open">;

/** Later than this the learner has gone on, and the phone's own voice is better than none. */
const patience = { answer: 8000, piece: 5000 };

/** The voices that the server lends. */
export async function fetchVoices(client: Client, signal?: AbortSignal): Promise<SpeechVoice[]> {
  const options = { signal, patience: { answer: 4000, piece: 4000 }, isBackground: true };
  return (await client.call(speechVoices, {}, options)).items;
}

/** Asks for them once; where that fails, whoever wants to know next asks again. */
export function rememberVoices(client: Client): () => Promise<readonly SpeechVoice[]> {
  let known: Promise<readonly SpeechVoice[]> | undefined;
  return () => {
    known ??= fetchVoices(client).catch((error) => {
      known = undefined;
      throw error;
    });
    return known;
  };
}

/** As long as a server has no others, the phone's own voice is the better one. */
export const areRobotic = (voices: readonly SpeechVoice[]) =>
  voices.length > 0 && voices.every((voice) => voice.is_robotic === 1);

/**
 * The chosen voice where it knows the language, or else one that does. Without any it fails: a word that is read by the
 * rules of another language is learned wrongly.
 */
function voiceFor({ text, voice: chosen, lang }: Utterance, voices: readonly SpeechVoice[]): string {
  const wanted = primaryLanguageSubtag(lang ?? languageOfText(text) ?? "");
  if (!wanted || voices.length === 0) return chosen;
  // Voices without a language speak many.
  const able = voices.filter(({ language }) => !language || primaryLanguageSubtag(language) === wanted);
  // Letters alone do not tell French from English: there the learner knows best.
  const isAble = (voice: SpeechVoice) =>
    able.includes(voice) || (!lang && scriptOf(voice.language) === scriptOf(wanted));
  const voice =
    voices.find((one) => one.vcn === chosen && isAble(one)) ??
    able.find((one) => one.is_default === 1) ??
    able[0];
  if (!voice) throw new Error(`No voice of the server speaks ${wanted}`);
  return voice.vcn;
}

function scriptOf(language: string): string | undefined {
  const tag = primaryLanguageSubtag(language);
  return /^[a-z]{2,3}$/.test(tag) ? new Intl.Locale(tag).maximize().script : undefined;
}

/** Has the server say a text, and fetches the sound. */
export function serverSynthesis(client: Client, voices = rememberVoices(client)): SynthesizeSpeech {
  return async (utterance) => {
    const known = await voices().catch((error) => {
      // The server would have to guess by the letters, and read French as English.
      const { text, lang } = utterance;
      if (lang && primaryLanguageSubtag(lang) !== languageOfText(text)) throw error;
      return [];
    });
    const { text, speed } = utterance;
    const options = { patience, isBackground: true };
    const asked = { text, speed, voice: voiceFor(utterance, known) };
    const { audio_url: place } = await client.call(synthesizeSpeech, asked, options);
    if (!place) throw new Error("The server names no sound");
    // It may lie on another host: only the client knows which of them may see the login.
    const { href, protocol } = new URL(place, serverOrigin);
    if (!/^https?:$/.test(protocol)) throw new Error(`The server names a sound at ${protocol}`);
    const answer = await client.open({ method: "GET", path: href, ...options });
    const sound = new Blob([(await answer.bytes()) as Uint8Array<ArrayBuffer>], { type: answer.type });
    // Public networks answer everything with their login page.
    if (sound.size === 0 || /^text\/|json|html/.test(sound.type))
      throw new Error("The server sends no sound");
    return sound;
  };
}
