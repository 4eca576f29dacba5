import { AppLogger } from "../../core/AppLogger";
import { Watched } from "../../core/state/Watched";
import type { Text } from "../../core/text/Text";
import type { Clock } from "../../platform/Clock";
import { type AccessTrouble, MediaAccessError } from "../../platform/openMediaStream";
import type { OpenSoundPlayer, SoundPlayer } from "../../platform/SoundPlayer";
import type { SoundRecording, StartRecording } from "../../platform/SoundRecorder";
import { texts } from "./texts";

type AudioRecorderStatus = "initial" | "recording" | "paused" | "completed";

export interface AudioRecorderState {
  readonly status: AudioRecorderStatus;
  /** Recording time in milliseconds, without the pauses. */
  readonly elapsed: number;
  readonly file?: File;
  /** The recording's own length, in milliseconds. */
  readonly duration: number;
  readonly isPlaying: boolean;
  readonly position: number;
  readonly error?: Text;
  /** The microphone is being opened, or the recording written. */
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

const troubleTexts: Record<AccessTrouble, Text> = {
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

/** Records one sound and plays it back. Whoever makes it calls `release`. */
export class AudioRecorderNotifier extends Watched<AudioRecorderState> {
  private recording?: SoundRecording;
  private player?: SoundPlayer;
  private ticking?: ReturnType<typeof setInterval>;
  /** Time up to the last pause, and since when it runs on. */
  private before = 0;
  private runningSince?: number;
  /** Counts what was begun; an answer that comes after a reset finds another number. */
  private attempt = 0;

  constructor(private readonly phone: RecorderPhone) {
    super(initialState);
  }

  /** How loud it is at this moment, from 0 to 1. */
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
      this.before = 0;
      this.change({ ...initialState, status: "recording" });
      this.run();
    } catch (error) {
      AppLogger.warning("[Recorder] The recording did not start", error);
      if (attempt !== this.attempt) return;
      const reason =
        error instanceof MediaAccessError ? troubleTexts[error.trouble] : texts.startFailed(String(error));
      this.change({ isBusy: false, error: reason });
    }
  }

  pause() {
    if (this.state.status !== "recording") return;
    this.recording?.pause();
    this.stand();
    this.change({ status: "paused" });
  }

  resume() {
    if (this.state.status !== "paused") return;
    this.recording?.resume();
    this.change({ status: "recording" });
    this.run();
  }

  async finish() {
    const { recording } = this;
    if (!recording || this.state.elapsed === 0 || this.state.isBusy) return;
    this.stand();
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

  /** The new recording takes the place of the old one. */
  restart() {
    this.reset();
    return this.start();
  }

  reset(error?: Text) {
    this.attempt += 1;
    this.stand();
    this.recording?.cancel();
    this.recording = undefined;
    this.player?.close();
    this.player = undefined;
    this.change({ ...initialState, error });
  }

  /** Frees microphone and loudspeaker. A finished recording stays: the trim page may lie over the dialog. */
  release() {
    if (this.state.status !== "completed") this.reset();
    this.player?.close();
    this.player = undefined;
    if (this.state.isPlaying) this.change({ isPlaying: false });
  }

  private run() {
    this.runningSince = this.phone.clock.now();
    // The ticks only look at the clock: out of sight they come once a second, and the recording goes on.
    this.ticking = setInterval(() => this.change({}), 100);
  }

  private stand() {
    clearInterval(this.ticking);
    this.before = this.time();
    this.runningSince = undefined;
  }

  private time() {
    return this.before + (this.runningSince === undefined ? 0 : this.phone.clock.now() - this.runningSince);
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
