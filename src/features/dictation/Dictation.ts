import { AppLogger } from "../../core/AppLogger";
import { ObservableState } from "../../core/state/ObservableState";
import { joinSpeech } from "../../core/text/joinSpeech";
import type { SttErrorKind, SttEvent, SttRecognizer } from "../../platform/dictation/SttRecognizer";

export interface DictationState {
  readonly listening: boolean;
  /** The microphone is being opened, or the last words are still being recognized. */
  readonly isBusy: boolean;
  /** Listening time, without the pauses. */
  readonly seconds: number;
  readonly committedText: string;
  /** The current sentence, which may still change. */
  readonly partialText: string;
  /** Why listening has stopped. */
  readonly errorKind?: SttErrorKind;
}

const initialState: DictationState = {
  listening: false,
  isBusy: false,
  seconds: 0,
  committedText: "",
  partialText: "",
};

/** A text that is being dictated. It survives pauses, errors and another voice model, until it is cleared. */
export class Dictation extends ObservableState<DictationState> {
  private recognizer?: SttRecognizer;
  private ticking?: ReturnType<typeof setInterval>;
  /** Identifies the current recording. Late events of earlier ones are ignored. */
  private recordingId = 0;
  private pausing?: Promise<void>;
  /** The sheet was closed. */
  isOver = false;

  constructor() {
    super(initialState);
  }

  readonly level = (): number => this.recognizer?.level?.() ?? 0;

  get text(): string {
    return joinSpeech(this.state.committedText, this.state.partialText).trim();
  }

  /** Continues at the end of the text. */
  async listen(recognizer: SttRecognizer) {
    if (this.isOver || this.state.listening || this.state.isBusy) return;
    this.recordingId += 1;
    const { recordingId } = this;
    this.recognizer = recognizer;
    this.change({ isBusy: true, errorKind: undefined });
    let runs = false;
    try {
      runs = await recognizer.start((event) => recordingId === this.recordingId && this.handleEvent(event));
    } catch (error) {
      AppLogger.error("[STT] Could not start listening", error);
      if (recordingId === this.recordingId) this.handleEvent({ kind: "error", errorKind: "failed" });
    }
    // Stopped while the browser was still asking for permission to use the microphone.
    if (recordingId !== this.recordingId) {
      if (runs) await recognizer.stop();
      return;
    }
    if (runs && !this.state.errorKind) this.showListening();
    else this.change({ isBusy: false });
  }

  /** Stops for good and returns the text, however the sheet was closed. */
  async finish(): Promise<string> {
    this.isOver = true;
    this.change({});
    await this.pause();
    return this.text;
  }

  /** Releases the microphone and waits for the last words. */
  pause(): Promise<void> {
    this.pausing ??= this.pauseNow().finally(() => {
      this.pausing = undefined;
    });
    return this.pausing;
  }

  private async pauseNow() {
    const { recordingId, recognizer } = this;
    if (!recognizer || !(this.state.listening || this.state.isBusy)) return;
    this.showPaused({ isBusy: true });
    await recognizer.stop().catch((error) => AppLogger.warning("[STT] Could not get the last words", error));
    if (recordingId !== this.recordingId) return;
    this.recordingId += 1;
    this.commit();
    this.change({ isBusy: false });
  }

  /** Deletes the text and starts again. */
  async startOver(recognizer: SttRecognizer) {
    await this.pause();
    this.change({ committedText: "", partialText: "", seconds: 0 });
    await this.listen(recognizer);
  }

  /** Replaces the text by what the learner has typed. Does nothing while listening. */
  write(text: string) {
    if (!this.state.listening && !this.state.isBusy) this.change({ committedText: text });
  }

  private handleEvent(event: SttEvent) {
    if (event.kind === "partial") this.change({ partialText: event.text });
    else if (event.kind === "finalText") {
      this.change({
        committedText: joinSpeech(this.state.committedText, event.text.trim()),
        partialText: "",
      });
    } else {
      this.commit();
      this.showPaused({ errorKind: event.errorKind });
    }
  }

  /** Keeps the current sentence as it is, because no final version will arrive. */
  private commit() {
    this.change({
      committedText: joinSpeech(this.state.committedText, this.state.partialText),
      partialText: "",
    });
  }

  private showListening() {
    clearInterval(this.ticking);
    this.ticking = setInterval(() => this.change({ seconds: this.state.seconds + 1 }), 1000);
    this.change({ listening: true, isBusy: false });
  }

  private showPaused(change: Partial<DictationState>) {
    clearInterval(this.ticking);
    this.change({ listening: false, ...change });
  }
}
