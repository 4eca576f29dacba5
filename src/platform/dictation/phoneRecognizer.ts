import { refusalOf, silenceForMicrophone } from "../openMediaStream";
import { joinResults } from "./joinResults";
import type { SttErrorKind, SttEvent, SttRecognizer } from "./SttRecognizer";

/** The used part of the browser's interface, for which TypeScript has no types. */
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

const errorKinds: Readonly<Record<string, SttErrorKind>> = {
  "audio-capture": "missing",
  network: "network",
  "language-not-supported": "language",
  "service-not-allowed": "service",
};

/** After this many attempts without speech, it stops, since many phones beep at each attempt. */
const maxSilentAttempts = 2;
/** Some phones never report that they have finished. */
const timeoutMs = 3000;

interface Take {
  readonly onEvent: (event: SttEvent) => void;
  isOver: boolean;
  silentAttempts: number;
  attempt?: Recognition;
  ended: Promise<void>;
}

/**
 * The phone's own speech recognition. It recognizes one sentence, and starts again until it is stopped. With
 * several sentences at once, Android phones repeat the earlier ones.
 */
export function phoneRecognizer(language: string): SttRecognizer {
  let take: Take | undefined;

  /** Recognizes one sentence. Resolves to true once the phone listens. */
  function listen(own: Take): Promise<boolean> {
    return new Promise((resolve) => {
      const attempt = new (findRecognition()!)();
      let sentence = "";
      let failure: string | undefined;
      own.attempt = attempt;
      attempt.lang = language;
      attempt.interimResults = true;
      attempt.addEventListener("start", () => resolve(true));
      attempt.addEventListener("result", (event) => {
        const { results } = event as ResultEvent;
        sentence = joinResults(Array.from(results, (result) => result[0]?.transcript ?? ""));
        own.onEvent({ kind: "partial", text: sentence });
      });
      attempt.addEventListener("error", (event) => {
        failure = (event as FailureEvent).error;
      });
      own.ended = new Promise((end) => {
        attempt.addEventListener("end", async () => {
          if (sentence) own.onEvent({ kind: "finalText", text: sentence });
          own.silentAttempts = sentence ? 0 : own.silentAttempts + 1;
          const errorKind = await findErrorKind(failure, own);
          if (!own.isOver && errorKind) {
            own.isOver = true;
            own.onEvent({ kind: "error", errorKind });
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
      const own: Take = { onEvent, isOver: false, silentAttempts: 0, ended: Promise.resolve() };
      take = own;
      silenceForMicrophone(() => !own.isOver);
      return listen(own);
    },
    async stop() {
      if (!take || take.isOver) return;
      take.isOver = true;
      take.attempt?.stop();
      await Promise.race([take.ended, new Promise((resolve) => setTimeout(resolve, timeoutMs))]);
      take.attempt?.abort();
    },
    release() {
      if (!take) return;
      take.isOver = true;
      take.attempt?.abort();
    },
  };
}

async function findErrorKind(
  failure: string | undefined,
  { silentAttempts }: Take,
): Promise<SttErrorKind | undefined> {
  if (failure === "not-allowed") return refusalOf("microphone");
  if (failure && failure !== "no-speech") return errorKinds[failure] ?? "failed";
  return silentAttempts >= maxSilentAttempts ? "silence" : undefined;
}
