import type { PlayOptions, SoundPlace } from "./playSound";

export interface SpokenText {
  readonly text: string;
  /** Such as en_US or zh-CN. */
  readonly lang?: string;
  /** 1 is as people speak. */
  readonly speed?: number;
}

/** The voice that the phone itself has. */
export interface SystemVoice {
  /** What it speaks; nothing where the phone has no voice. */
  languages(): Promise<readonly string[]>;
  /** What the browser calls the one that speaks when nobody asks for another. Often it tells who made it. */
  engine(): Promise<string>;
  /** Ends with the last word, or when the signal stops it. */
  speak(passage: SpokenText, signal: AbortSignal, onPlace?: PlayOptions["onPlace"]): Promise<void>;
}

/** Some browsers look for their voices only when somebody asks. */
const searchMs = 2000;

/** Far more than the slowest voice needs: some never say that they have finished. */
const longestMs = ({ text, speed = 1 }: SpokenText) => 10_000 + (600 * text.length) / speed;

const usualMs = ({ text, speed = 1 }: SpokenText) =>
  Math.min(Math.max((100 * text.length) / speed, 1500), 15_000);

/** Few voices tell how far they are, and none between two words: so it is guessed from there on, but never the end. */
function followVoice(
  utterance: SpeechSynthesisUtterance,
  usualMs: number,
  onPlace: (place: SoundPlace) => void,
) {
  const stepMs = 50;
  let at = 0;
  utterance.onboundary = ({ charIndex }) => (at = charIndex / utterance.text.length);
  return setInterval(() => {
    at = Math.max(at, Math.min(at + stepMs / usualMs, 0.95));
    onPlace({ at, length: 1 });
  }, stepMs);
}

export function deviceVoice(): SystemVoice {
  // Web views may have none.
  const speech = globalThis.speechSynthesis as SpeechSynthesis | undefined;
  let search: Promise<unknown> | undefined;

  async function findVoices(): Promise<readonly SpeechSynthesisVoice[]> {
    if (!speech) return [];
    if (speech.getVoices().length === 0) {
      search ??= new Promise((resolve) => {
        speech.addEventListener("voiceschanged", resolve, { once: true });
        setTimeout(resolve, searchMs);
      });
      await search;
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
      let limit: ReturnType<typeof setTimeout> | undefined;
      const watch = onPlace && followVoice(utterance, usualMs(passage), onPlace);
      let stop = () => {};
      try {
        await new Promise<void>((resolve, reject) => {
          stop = resolve;
          signal.addEventListener("abort", stop);
          utterance.onend = () => resolve();
          utterance.onerror = ({ error }) => reject(new Error(`The phone's voice failed: ${error}`));
          limit = setTimeout(() => reject(new Error("The phone's voice does not end")), longestMs(passage));
          speech.speak(utterance);
        });
      } finally {
        clearTimeout(limit);
        clearInterval(watch);
        signal.removeEventListener("abort", stop);
        if (speech.speaking || speech.pending) speech.cancel();
      }
    },
  };
}
