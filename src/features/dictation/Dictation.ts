import { AppLogger } from "../../core/AppLogger";
import { Watched } from "../../core/state/Watched";
import { joinSpeech } from "../../core/text/joinSpeech";
import type { SttEvent, SttRecognizer, SttTrouble } from "../../platform/dictation/SttRecognizer";

export interface DictationState {
  readonly listening: boolean;
  /** The microphone is being opened, or the last words are still being recognised. */
  readonly isBusy: boolean;
  /** Listening time, without the pauses. */
  readonly seconds: number;
  readonly committedText: string;
  /** What the present sentence sounds like; it may still change. */
  readonly partialText: string;
  /** Why it has stopped listening. */
  readonly trouble?: SttTrouble;
}

const initialState: DictationState = {
  listening: false,
  isBusy: false,
  seconds: 0,
  committedText: "",
  partialText: "",
};

/**
 * One text that is being dictated, whichever recogniser hears it: pauses, another voice model and errors leave it as it
 * is. Only the learner clears it.
 */
export class Dictation extends Watched<DictationState> {
  private recognizer?: SttRecognizer;
  private ticking?: ReturnType<typeof setInterval>;
  /** Counts the takes: what an earlier one still has to say finds another number. */
  private take = 0;
  private pausing?: Promise<void>;
  /** The sheet has closed. */
  isOver = false;

  constructor() {
    super(initialState);
  }

  readonly level = (): number => this.recognizer?.level?.() ?? 0;

  get text(): string {
    return joinSpeech(this.state.committedText, this.state.partialText).trim();
  }

  /** Goes on where the text ends. */
  async listen(recognizer: SttRecognizer) {
    if (this.isOver || this.state.listening || this.state.isBusy) return;
    this.take += 1;
    const { take } = this;
    this.recognizer = recognizer;
    this.change({ isBusy: true, trouble: undefined });
    let runs = false;
    try {
      runs = await recognizer.start((event) => take === this.take && this.hear(event));
    } catch (error) {
      AppLogger.error("[STT] It could not listen", error);
      if (take === this.take) this.hear({ kind: "error", trouble: "failed" });
    }
    // Stopped while the phone still asked for the microphone.
    if (take !== this.take) {
      if (runs) await recognizer.stop();
      return;
    }
    if (runs && !this.state.trouble) this.run();
    else this.change({ isBusy: false });
  }

  /** For good. However somebody leaves, what was said is theirs. */
  async finish(): Promise<string> {
    this.isOver = true;
    this.change({});
    await this.pause();
    return this.text;
  }

  /** Frees the microphone, and waits for the last words. */
  pause(): Promise<void> {
    this.pausing ??= this.pauseNow().finally(() => {
      this.pausing = undefined;
    });
    return this.pausing;
  }

  private async pauseNow() {
    const { take, recognizer } = this;
    if (!recognizer || !(this.state.listening || this.state.isBusy)) return;
    this.rest({ isBusy: true });
    await recognizer.stop().catch((error) => AppLogger.warning("[STT] The last words may be missing", error));
    if (take !== this.take) return;
    this.take += 1;
    this.commit();
    this.change({ isBusy: false });
  }

  /** Forgets the text. */
  async startOver(recognizer: SttRecognizer) {
    await this.pause();
    this.change({ committedText: "", partialText: "", seconds: 0 });
    await this.listen(recognizer);
  }

  /** The learner has typed. */
  write(text: string) {
    if (!this.state.listening && !this.state.isBusy) this.change({ committedText: text });
  }

  private hear(event: SttEvent) {
    if (event.kind === "partial") this.change({ partialText: event.text });
    else if (event.kind === "finalText") {
      this.change({
        committedText: joinSpeech(this.state.committedText, event.text.trim()),
        partialText: "",
      });
    } else {
      this.commit();
      this.rest({ trouble: event.trouble });
    }
  }

  /** Nothing more is to come that would settle it. */
  private commit() {
    this.change({
      committedText: joinSpeech(this.state.committedText, this.state.partialText),
      partialText: "",
    });
  }

  private run() {
    clearInterval(this.ticking);
    this.ticking = setInterval(() => this.change({ seconds: this.state.seconds + 1 }), 1000);
    this.change({ listening: true, isBusy: false });
  }

  private rest(change: Partial<DictationState>) {
    clearInterval(this.ticking);
    this.change({ listening: false, ...change });
  }
}
