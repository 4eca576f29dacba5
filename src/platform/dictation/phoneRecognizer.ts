import { refusalOf } from "../openMediaStream";
import { takeSoundFloor } from "../soundFloor";
import type { SttEvent, SttRecognizer, SttTrouble } from "./SttRecognizer";
import { sentenceHeard } from "./sentenceHeard";

/** What we use of the browser's own; its types are not among those of the language. */
interface Recognition extends EventTarget {
  lang: string;
  interimResults: boolean;
  start(): void;
  stop(): void;
  abort(): void;
}
interface ResultEvent extends Event {
  readonly results: ArrayLike<ArrayLike<{ readonly transcript: string }>>;
}
interface FailureEvent extends Event {
  readonly error: string;
}
type RecognitionClass = new () => Recognition;

const findRecognition = (): RecognitionClass | undefined => {
  const { SpeechRecognition, webkitSpeechRecognition } = globalThis as unknown as Record<
    string,
    RecognitionClass | undefined
  >;
  return SpeechRecognition ?? webkitSpeechRecognition;
};

export const hasPhoneRecognizer = (): boolean => findRecognition() !== undefined;

const troubles: Readonly<Record<string, SttTrouble>> = {
  "audio-capture": "missing",
  network: "network",
  "language-not-supported": "language",
  "service-not-allowed": "service",
};

/** Then the learner has stopped speaking: each new attempt makes many phones beep. */
const silentAttempts = 2;
/** Some phones never say that they have finished. */
const patienceMs = 3000;

interface Take {
  readonly onEvent: (event: SttEvent) => void;
  isOver: boolean;
  silent: number;
  attempt?: Recognition;
  ended: Promise<void>;
}

/**
 * The recogniser that the phone itself has. It gets one sentence at a time, and begins anew until somebody stops it: with
 * several at once, Android phones repeat the earlier ones.
 */
export function phoneRecognizer(language: string): SttRecognizer {
  let take: Take | undefined;

  /** Listens to one sentence. True once the phone listens. */
  function listen(own: Take): Promise<boolean> {
    return new Promise((resolve) => {
      const attempt = new (findRecognition()!)();
      let said = "";
      let failure: string | undefined;
      own.attempt = attempt;
      attempt.lang = language;
      attempt.interimResults = true;
      attempt.addEventListener("start", () => resolve(true));
      attempt.addEventListener("result", (event) => {
        const { results } = event as ResultEvent;
        said = sentenceHeard(Array.from(results, (result) => result[0]?.transcript ?? ""));
        own.onEvent({ kind: "partial", text: said });
      });
      attempt.addEventListener("error", (event) => {
        failure = (event as FailureEvent).error;
      });
      own.ended = new Promise((end) => {
        attempt.addEventListener("end", async () => {
          if (said) own.onEvent({ kind: "finalText", text: said });
          own.silent = said ? 0 : own.silent + 1;
          const trouble = await troubleOf(failure, own);
          if (!own.isOver && trouble) {
            own.isOver = true;
            own.onEvent({ kind: "error", trouble });
          }
          if (own.isOver) resolve(false);
          else void listen(own).then(resolve);
          end();
        });
      });
      attempt.start();
    });
  }

  return {
    async start(onEvent) {
      await this.stop();
      // What the phone plays would be heard too.
      takeSoundFloor(() => {});
      take = { onEvent, isOver: false, silent: 0, ended: Promise.resolve() };
      return listen(take);
    },
    async stop() {
      if (!take || take.isOver) return;
      take.isOver = true;
      take.attempt?.stop();
      await Promise.race([take.ended, new Promise((resolve) => setTimeout(resolve, patienceMs))]);
      take.attempt?.abort();
    },
    release() {
      if (!take) return;
      take.isOver = true;
      take.attempt?.abort();
    },
  };
}

async function troubleOf(failure: string | undefined, { silent }: Take): Promise<SttTrouble | undefined> {
  if (failure === "not-allowed") return refusalOf("microphone");
  if (failure && failure !== "no-speech") return troubles[failure] ?? "failed";
  return silent >= silentAttempts ? "silence" : undefined;
}
