import { AppLogger } from "../../core/AppLogger";
import { ObservableState } from "../../core/state/ObservableState";
import { clamp } from "../../core/text/clamp";
import type { Text } from "../../core/text/Text";
import type { OpenSoundPlayer, SoundPlayer } from "../../platform/SoundPlayer";
import type { DecodedSound } from "../../platform/soundFiles";
import { texts } from "./texts";

export interface AudioTrimState {
  /** All times are in seconds. */
  readonly length: number;
  /** Volume levels, to draw the sound. Empty until the file is decoded. */
  readonly waveform: readonly number[];
  readonly start: number;
  readonly end: number;
  readonly position: number;
  readonly isPreviewing: boolean;
  /** Whether the new file is being written. */
  readonly isProcessing: boolean;
  readonly error?: Text;
}

interface TrimPhone {
  decode(file: File): Promise<DecodedSound>;
  cut(file: File, range: { start: number; end: number }): Promise<File>;
  openPlayer: OpenSoundPlayer;
}

/** The shortest selection, in seconds. A sound that is shorter stays whole. */
const minLength = 0.5;

/** Selects a part of a sound and writes it to a file. Its owner has to call `release`. */
export class AudioTrimNotifier extends ObservableState<AudioTrimState> {
  private player?: SoundPlayer;

  constructor(
    private readonly file: File,
    private readonly phone: TrimPhone,
  ) {
    super({
      length: 0,
      waveform: [],
      start: 0,
      end: 0,
      position: 0,
      isPreviewing: false,
      isProcessing: false,
    });
  }

  async load() {
    try {
      const { length, waveform } = await this.phone.decode(this.file);
      this.change({ length, waveform, end: length });
    } catch (error) {
      AppLogger.warning("[Trim] The sound cannot be read", error);
      this.change({ error: texts.soundUnreadable });
    }
  }

  setRange(start: number, end: number) {
    const { length } = this.state;
    this.player?.pause();
    const from = length < minLength ? 0 : clamp(start, 0, length - minLength);
    const to = length < minLength ? length : clamp(end, from + minLength, length);
    this.change({ start: from, end: to, position: from, isPreviewing: false });
  }

  nudgeStart(by: number) {
    this.setRange(this.state.start + by, this.state.end);
  }

  nudgeEnd(by: number) {
    this.setRange(this.state.start, this.state.end + by);
  }

  seek(seconds: number) {
    const position = clamp(seconds, 0, this.state.length);
    this.change({ position });
    if (this.state.isPreviewing) void this.player?.play(position);
  }

  async togglePreview() {
    const { isPreviewing, position, start, end, length } = this.state;
    if (length === 0) return;
    if (isPreviewing) {
      this.player?.pause();
      this.change({ isPreviewing: false });
      return;
    }
    const from = position >= start && position < end ? position : start;
    this.player ??= this.phone.openPlayer(this.file, {
      onPosition: (seconds) => {
        if (!this.state.isPreviewing) return;
        if (seconds >= this.state.end) this.stopPreview();
        else this.change({ position: seconds });
      },
      onEnd: () => this.stopPreview(),
    });
    this.change({ isPreviewing: true, position: from });
    try {
      await this.player.play(from);
    } catch (error) {
      AppLogger.warning("[Trim] The sound cannot be played", error);
      this.change({ isPreviewing: false, error: texts.playFailed });
    }
  }

  /** Returns the new file, or `undefined` if it could not be written. The selection stays. */
  async confirm(): Promise<File | undefined> {
    const { start, end, length, isProcessing } = this.state;
    if (isProcessing || length === 0) return undefined;
    if (this.state.isPreviewing) this.stopPreview();
    if (start === 0 && end === length) return this.file;
    this.change({ isProcessing: true });
    try {
      const trimmed = await this.phone.cut(this.file, { start, end });
      this.change({ isProcessing: false });
      return trimmed;
    } catch (error) {
      AppLogger.error("[Trim] The sound was not cut", error);
      this.change({ isProcessing: false, error: texts.trimFailed });
      return undefined;
    }
  }

  release() {
    if (this.state.isPreviewing) this.stopPreview();
    this.player?.close();
    this.player = undefined;
  }

  private stopPreview() {
    this.player?.pause();
    this.change({ isPreviewing: false, position: this.state.start });
  }

  protected override change(part: Partial<AudioTrimState>) {
    super.change({ error: undefined, ...part });
  }
}
