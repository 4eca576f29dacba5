import { AppLogger } from "../../core/AppLogger";
import { ObservableState } from "../../core/state/ObservableState";
import type { Text } from "../../core/text/Text";
import type { Clock } from "../../platform/Clock";
import { MediaAccessError, type MediaAccessErrorKind } from "../../platform/openMediaStream";
import type { OpenSoundPlayer, SoundPlayer } from "../../platform/SoundPlayer";
import type { SoundRecording, StartRecording } from "../../platform/SoundRecorder";
import { texts } from "./texts";

type AudioRecorderStatus = "initial" | "recording" | "paused" | "completed";

export interface AudioRecorderState {
  readonly status: AudioRecorderStatus;
  /** Recording time in milliseconds, without the pauses. */
  readonly elapsed: number;
  readonly file?: File;
  /** The length of the finished recording, in milliseconds. */
  readonly duration: number;
  readonly isPlaying: boolean;
  readonly position: number;
  readonly error?: Text;
  /** Whether the microphone is being opened, or the recording is being written. */
  readonly isBusy: boolean;
}

const initialState: AudioRecorderState = {
  status: "initial",
  elapsed: 0,
  duration: 0,
  isPlaying: false,
  position: 0,
  isBusy: false,
};

const errorTexts: Record<MediaAccessErrorKind, Text> = {
  missing: texts.microphoneMissing,
  refused: texts.microphoneRefused,
  blocked: texts.microphoneBlocked,
  busy: texts.microphoneBusy,
};

export interface RecorderPhone {
  readonly clock: Clock;
  readonly startRecording: StartRecording;
  readonly openPlayer: OpenSoundPlayer;
  /** The length of a sound file, in seconds. */
  measure(file: File): Promise<number>;
}

/** Records one sound and plays it back. Its owner has to call `release`. */
export class AudioRecorderNotifier extends ObservableState<AudioRecorderState> {
  private recording?: SoundRecording;
  private player?: SoundPlayer;
  private ticking?: ReturnType<typeof setInterval>;
  /** The milliseconds up to the last pause, and when recording was resumed after it. */
  private elapsedBefore = 0;
  private runningSince?: number;
  /** Incremented by each start and reset, so that late results of an earlier recording are ignored. */
  private attempt = 0;

  constructor(private readonly phone: RecorderPhone) {
    super(initialState);
  }

  /** The current volume, from 0 to 1. */
  readonly level = (): number => (this.state.status === "recording" ? (this.recording?.level() ?? 0) : 0);

  async start() {
    if (this.state.status !== "initial" || this.state.isBusy) return;
    this.attempt += 1;
    const { attempt } = this;
    this.change({ isBusy: true });
    try {
      const recording = await this.phone.startRecording(`record_${this.phone.clock.now()}`, () => {
        if (attempt === this.attempt) void this.finish();
      });
      if (attempt !== this.attempt) {
        recording.cancel();
        return;
      }
      this.recording = recording;
      this.elapsedBefore = 0;
      this.change({ ...initialState, status: "recording" });
      this.startTimer();
    } catch (error) {
      AppLogger.warning("[Recorder] The recording did not start", error);
      if (attempt !== this.attempt) return;
      const reason =
        error instanceof MediaAccessError ? errorTexts[error.kind] : texts.startFailed(String(error));
      this.change({ isBusy: false, error: reason });
    }
  }

  pause() {
    if (this.state.status !== "recording") return;
    this.recording?.pause();
    this.stopTimer();
    this.change({ status: "paused" });
  }

  resume() {
    if (this.state.status !== "paused") return;
    this.recording?.resume();
    this.change({ status: "recording" });
    this.startTimer();
  }

  async finish() {
    const { recording } = this;
    if (!recording || this.state.elapsed === 0 || this.state.isBusy) return;
    this.stopTimer();
    const { attempt } = this;
    this.change({ status: "paused", isBusy: true });
    try {
      const file = await recording.finish();
      const duration = (await this.phone.measure(file)) * 1000;
      if (attempt !== this.attempt) return;
      this.recording = undefined;
      this.change({ status: "completed", file, duration, isBusy: false });
    } catch (error) {
      AppLogger.error("[Recorder] The recording cannot be used", error);
      if (attempt === this.attempt) this.reset(texts.nothingRecorded);
    }
  }

  async togglePreview() {
    const { file, isPlaying, position, duration } = this.state;
    if (!file) return;
    if (isPlaying) {
      this.player?.pause();
      this.change({ isPlaying: false });
      return;
    }
    this.player ??= this.phone.openPlayer(file, {
      onPosition: (seconds) => this.change({ position: Math.min(seconds * 1000, duration) }),
      onEnd: () => this.change({ isPlaying: false, position: 0 }),
    });
    this.change({ isPlaying: true });
    try {
      await this.player.play(position / 1000);
    } catch (error) {
      AppLogger.warning("[Recorder] The recording cannot be played", error);
      this.change({ isPlaying: false, error: texts.playFailed });
    }
  }

  /** Starts a new recording, which replaces the old one. */
  restart() {
    this.reset();
    return this.start();
  }

  reset(error?: Text) {
    this.attempt += 1;
    this.stopTimer();
    this.recording?.cancel();
    this.recording = undefined;
    this.player?.close();
    this.player = undefined;
    this.change({ ...initialState, error });
  }

  /**
   * Releases microphone and player, but keeps the recording: another page may cover the dialog, such as today's
   * cards after a tap on the study reminder.
   */
  release() {
    if (this.recording && this.state.elapsed > 0) void this.finish();
    else if (this.state.status !== "completed") this.reset();
    this.player?.close();
    this.player = undefined;
    if (this.state.isPlaying) this.change({ isPlaying: false });
  }

  private startTimer() {
    this.runningSince = this.phone.clock.now();
    // Ticks only read the clock. In a hidden page they come once a second, but recording continues.
    this.ticking = setInterval(() => this.change({}), 100);
  }

  private stopTimer() {
    clearInterval(this.ticking);
    this.elapsedBefore = this.time();
    this.runningSince = undefined;
  }

  private time() {
    return (
      this.elapsedBefore + (this.runningSince === undefined ? 0 : this.phone.clock.now() - this.runningSince)
    );
  }

  protected override change(part: Partial<AudioRecorderState>) {
    const isTick = Object.keys(part).length === 0;
    const { status, error } = { ...this.state, ...part };
    const isUnderWay = status === "recording" || status === "paused";
    super.change({
      ...part,
      error: isTick ? error : part.error,
      ...(isUnderWay && { elapsed: this.time() }),
    });
  }
}
