import { splitList } from "./splitList";

export interface SpeechServiceSettings {
  readonly url: string;
  readonly key: string | undefined;
  readonly model: string;
  /** The names that the service uses. */
  readonly voices: readonly string[];
}

export function readSpeechService(environment: NodeJS.ProcessEnv): SpeechServiceSettings | undefined {
  const url = environment.SPEECH_URL;
  if (!url) return undefined;
  if (!/^https?:\/\//.test(url) || !URL.canParse(url)) {
    throw new Error("SPEECH_URL must be a whole address, such as https://example.org/v1/audio/speech");
  }
  const voices = splitList(environment.SPEECH_VOICES);
  return {
    url,
    key: environment.SPEECH_KEY?.trim() || undefined,
    model: environment.SPEECH_MODEL || "tts-1",
    voices: voices.length > 0 ? voices : ["alloy"],
  };
}
