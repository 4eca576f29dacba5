import type { PlayOptions, SoundPlace } from "./playSound";

export interface SpokenText {
  readonly text: string;
  /** Such as en_US or zh-CN. */
  readonly lang?: string;
  /** For a text without letters, such as a number: the language of the card around it. */
  readonly nearbyLang?: string;
  /** 1 is the normal speed. */
  readonly speed?: number;
}

/** The phone's built-in speech synthesis. */
export interface SystemVoice {
  /** The supported languages. Empty if the phone has no voice. */
  languages(): Promise<readonly string[]>;
  /** The browser's id of the default voice. It often contains the manufacturer's name. */
  engine(): Promise<string>;
  /** Resolves after the last word, or when the signal aborts. */
  speak(passage: SpokenText, signal: AbortSignal, onPlace?: PlayOptions["onPlace"]): Promise<void>;
}

/** How long to wait for the list of voices. Some browsers load it on the first request. */
const searchMs = 2000;

/** A timeout, far longer than the slowest voice needs. Some voices never report their end. */
const timeoutMs = ({ text, speed = 1 }: SpokenText) => 10_000 + (600 * text.length) / speed;

const estimatedMs = ({ text, speed = 1 }: SpokenText) =>
  Math.min(Math.max((100 * text.length) / speed, 1500), 15_000);

/**
 * Reports the position in the text until the returned interval is cleared. Few voices report it, and only at
 * the start of a word, so it is estimated in between. The estimate stops shortly before the end.
 */
function followVoice(
  utterance: SpeechSynthesisUtterance,
  estimatedMs: number,
  onPlace: (place: SoundPlace) => void,
) {
  const stepMs = 50;
  let at = 0;
  utterance.onboundary = ({ charIndex }) => (at = charIndex / utterance.text.length);
  return setInterval(() => {
    at = Math.max(at, Math.min(at + stepMs / estimatedMs, 0.95));
    onPlace({ at, length: 1 });
  }, stepMs);
}

export function deviceVoice(): SystemVoice {
  // Web views may lack speech synthesis.
  const speech = globalThis.speechSynthesis as SpeechSynthesis | undefined;
  let voicesLoading: Promise<unknown> | undefined;

  async function findVoices(): Promise<readonly SpeechSynthesisVoice[]> {
    if (!speech) return [];
    if (speech.getVoices().length === 0) {
      voicesLoading ??= new Promise((resolve) => {
        speech.addEventListener("voiceschanged", resolve, { once: true });
        setTimeout(resolve, searchMs);
      });
      await voicesLoading;
    }
    return speech.getVoices();
  }

  return {
    languages: async () => [...new Set((await findVoices()).map(({ lang }) => lang))],

    engine: async () => (await findVoices()).find((voice) => voice.default)?.voiceURI ?? "",

    async speak(passage, signal, onPlace) {
      if (!speech || (await findVoices()).length === 0) throw new Error("This phone has no voice of its own");
      if (signal.aborted) return;
      const utterance = new SpeechSynthesisUtterance(passage.text);
      if (passage.lang) utterance.lang = passage.lang.trim().replaceAll("_", "-");
      utterance.rate = Math.min(passage.speed ?? 1, 2);
      let timeout: ReturnType<typeof setTimeout> | undefined;
      const followTimer = onPlace && followVoice(utterance, estimatedMs(passage), onPlace);
      let stop = () => {};
      try {
        await new Promise<void>((resolve, reject) => {
          stop = resolve;
          signal.addEventListener("abort", stop);
          utterance.onend = () => resolve();
          utterance.onerror = ({ error }) => reject(new Error(`The phone's voice failed: ${error}`));
          timeout = setTimeout(
            () => reject(new Error("The phone's voice has timed out")),
            timeoutMs(passage),
          );
          speech.speak(utterance);
        });
      } finally {
        clearTimeout(timeout);
        clearInterval(followTimer);
        signal.removeEventListener("abort", stop);
        if (speech.speaking || speech.pending) speech.cancel();
      }
    },
  };
}
