import { AppLogger } from "../../../core/AppLogger";
import type { CardId } from "../../../core/db/ids";
import { ObservableState } from "../../../core/state/ObservableState";
import type { Text } from "../../../core/text/Text";
import { requestAudioFocus } from "../../../platform/audioFocus";
import { wasInterrupted } from "../../../platform/playSound";
import type { SpokenText } from "../../../platform/SystemVoice";
import { type CardAudioSegment, type CardAudioTrack, startOfSegment } from "./CardAudioTrack";
import { texts } from "./texts";

const playModes = ["sequence", "loopAll", "loopOne", "shuffle"] as const;
export type PlayMode = (typeof playModes)[number];

export interface CardAudioPlayerState {
  /** The name of the deck or list. */
  readonly title: string;
  readonly playlist: readonly CardId[];
  readonly currentIndex: number;
  /** The current card. Right after a change, it may still be the previous one. */
  readonly track?: CardAudioTrack;
  readonly segmentIndex: number;
  /** When the segment started, as of `performance.now()`. Infinite while its speech is being fetched. */
  readonly segmentSince: number;
  readonly isPlaying: boolean;
  readonly mode: PlayMode;
  readonly error?: Text;
  /** Whether the player has stopped because the card costs a gem. */
  readonly needsGem: boolean;
}

/** After this many failures in a row, there is no voice. Playing on would only lose the learner's place. */
const maxFailedCards = 3;

/** Without a pause between two cards, the next question would sound like a part of the answer. */
const pauseBetweenCardsMs = 800;

/** A card is "empty" if it was deleted or has nothing to read, and "failed" if no part of it could be played. */
type ReadingResult = "heard" | "failed" | "empty";

const initialState: CardAudioPlayerState = {
  title: "",
  playlist: [],
  currentIndex: 0,
  segmentIndex: 0,
  segmentSince: 0,
  isPlaying: false,
  mode: "sequence",
  needsGem: false,
};

/** The promises of all sounds resolve when the sound ends, or when the signal aborts it. */
export interface CardAudioTools {
  loadTrack(cardId: CardId): Promise<CardAudioTrack | undefined>;
  /** Whether all of these cards have been deleted. */
  areGone(cardIds: readonly CardId[]): Promise<boolean>;
  /** Returns whether the server's voice has spoken. */
  speak(passage: SpokenText, signal: AbortSignal): Promise<boolean>;
  playFile(fileName: string, signal: AbortSignal): Promise<void>;
  playSilence(milliseconds: number, signal: AbortSignal): Promise<void>;
  /** Returns whether the text is ready in the server's voice. */
  fetchVoice(passage: SpokenText): Promise<boolean>;
  /** Whether the card is paid for. The server's voice costs one gem per card, only once. */
  isUnlocked(cardId: CardId): boolean;
  hasGem(): boolean;
  /** Pays for the card. */
  unlock(cardId: CardId): void;
}

/**
 * Reads cards aloud, one after another. Each action of the learner aborts the current run and starts another,
 * so that the old one can neither play a sound nor move on in the list.
 */
export class CardAudioPlayer extends ObservableState<CardAudioPlayerState> {
  private run = new AbortController();

  constructor(private readonly tools: CardAudioTools) {
    super(initialState);
  }

  setPlaylist(title: string, playlist: readonly CardId[], start = 0) {
    const currentIndex = Math.max(0, Math.min(start, playlist.length - 1));
    this.state = { ...initialState, mode: playlist.length > 0 ? this.state.mode : initialState.mode };
    this.startRun({ title, playlist, currentIndex, isPlaying: playlist.length > 0 });
  }

  readonly close = () => this.setPlaylist("", []);

  readonly resume = () => this.startRun({ isPlaying: true });

  readonly pause = () => this.startRun({ isPlaying: false });

  readonly togglePlay = () => (this.state.isPlaying ? this.pause() : this.resume());

  readonly next = () => {
    const index = this.indexAfter();
    if (index === undefined) this.startRun({ currentIndex: 0, segmentIndex: 0, isPlaying: false });
    else this.playAt(index);
  };

  readonly previous = () => {
    const { mode, currentIndex, playlist } = this.state;
    this.playAt(mode === "shuffle" ? this.anyOther() : (currentIndex || playlist.length) - 1);
  };

  playAt(currentIndex: number) {
    this.startRun({ currentIndex, segmentIndex: 0, isPlaying: true });
  }

  /** Goes to the segment at this time, and to its beginning: speech cannot start in the middle. */
  seekTo(milliseconds: number) {
    const { track } = this.state;
    if (!track || track.segments.length === 0) return;
    const after = track.segments.findIndex((_, index) => startOfSegment(track, index + 1) > milliseconds);
    this.startRun({ segmentIndex: after < 0 ? track.segments.length - 1 : after });
  }

  cyclePlayMode(): PlayMode {
    const mode = playModes[(playModes.indexOf(this.state.mode) + 1) % playModes.length]!;
    this.change({ mode });
    return mode;
  }

  /** Call it when cards have changed. A card that is being read continues as it was. */
  readonly refresh = () => {
    if (this.state.playlist.length > 0 && !this.state.isPlaying) void this.showTrack(this.run.signal);
  };

  /** Call it when the dialog about the missing gem opens, so that it opens only once. */
  clearGemPrompt() {
    this.change({ needsGem: false });
  }

  /** Aborts the current run, and continues from the changed state. */
  private startRun(change: Partial<CardAudioPlayerState>) {
    this.run.abort();
    this.run = new AbortController();
    this.change({ error: undefined, needsGem: false, segmentSince: performance.now(), ...change });
    if (this.state.playlist.length === 0) return;
    if (this.state.isPlaying) requestAudioFocus(this.pause);
    void this.read(this.run.signal);
  }

  /** Reads card after card, until the run is aborted or the player stops. */
  private async read(signal: AbortSignal) {
    // Both count from the last card that was heard.
    let silentCount = 0;
    let failedIndexes: number[] = [];
    let track = await this.showTrack(signal);
    while (!signal.aborted && this.state.isPlaying) {
      const result = await this.readTrack(track, signal);
      if (signal.aborted) return;
      const { mode, playlist, currentIndex } = this.state;
      if (result === "heard") {
        silentCount = 0;
        failedIndexes = [];
      } else silentCount += 1;
      if (result === "failed") failedIndexes.push(currentIndex);

      const next = mode === "loopOne" ? currentIndex : this.indexAfter();
      const hasNoVoice = failedIndexes.length >= (next === undefined ? 1 : maxFailedCards);
      const isListSilent = silentCount >= (mode === "loopOne" ? 1 : playlist.length);
      if (hasNoVoice || isListSilent) return this.stopWithoutSound(failedIndexes[0] ?? currentIndex);
      if (next === undefined) return this.next();
      if (result === "heard") await this.tools.playSilence(pauseBetweenCardsMs, signal).catch(() => {});
      track = await this.showTrack(signal, { currentIndex: next, segmentIndex: 0 });
    }
  }

  /** Stops at the first card that could not be played, so that the learner can try again from there. */
  private stopWithoutSound(currentIndex: number) {
    this.startRun({ currentIndex, segmentIndex: 0, isPlaying: false, error: texts.nothingSounds });
  }

  /** Loads the card at this place. Closes the player if all of its cards have been deleted. */
  private async showTrack(
    signal: AbortSignal,
    { currentIndex, segmentIndex }: Pick<CardAudioPlayerState, "currentIndex" | "segmentIndex"> = this.state,
  ): Promise<CardAudioTrack | undefined> {
    const track = await this.loadTrack(this.state.playlist[currentIndex]!);
    // If the database fails, loading the track has logged that already.
    const isListGone = !track && (await this.tools.areGone(this.state.playlist).catch(() => false));
    if (signal.aborted) return undefined;
    if (isListGone) this.close();
    else this.change({ currentIndex, track, segmentIndex: track?.segments[segmentIndex] ? segmentIndex : 0 });
    return track;
  }

  private loadTrack(cardId: CardId): Promise<CardAudioTrack | undefined> {
    return this.tools.loadTrack(cardId).catch((error) => {
      AppLogger.warning(`[CardAudioPlayer] card ${cardId} cannot be read`, error);
      return undefined;
    });
  }

  /** Plays a card. Segments that fail are skipped. */
  private async readTrack(track: CardAudioTrack | undefined, signal: AbortSignal): Promise<ReadingResult> {
    if (!track?.segments.length) return "empty";
    let hasSounded = false;
    for (let index = this.state.segmentIndex; index < track.segments.length; index += 1) {
      const segment = track.segments[index]!;
      // Without a question, there is nothing to think about.
      if (segment.kind === "pause" && !hasSounded) continue;
      this.change({ segmentIndex: index, segmentSince: Number.POSITIVE_INFINITY });
      try {
        await this.play(segment, track, signal);
        hasSounded ||= segment.kind !== "pause";
      } catch (error) {
        if (signal.aborted) break;
        if (wasInterrupted(error)) this.pause();
        else AppLogger.warning("[CardAudioPlayer] A segment was skipped", error);
      }
      if (signal.aborted) break;
    }
    return hasSounded ? "heard" : "failed";
  }

  private async play(segment: CardAudioSegment, track: CardAudioTrack, signal: AbortSignal) {
    const isSpeech = segment.kind === "speech";
    const isOnline = isSpeech && (await this.tools.fetchVoice(segment));
    if (signal.aborted) return;
    const mustPay = isOnline && !this.tools.isUnlocked(track.cardId);
    if (mustPay && !this.tools.hasGem())
      return this.startRun({ isPlaying: false, error: texts.gemNeeded, needsGem: true });
    this.change({ segmentSince: performance.now() });
    void this.fetchAhead(track, segment, signal);
    if (isSpeech) {
      // Charged after playing, because the sound may turn out to be invalid.
      if ((await this.tools.speak(segment, signal)) && mustPay) this.tools.unlock(track.cardId);
    } else if (segment.kind === "sound") await this.tools.playFile(segment.fileName, signal);
    else await this.tools.playSilence(segment.estimatedMs, signal);
  }

  /** Fetches the next speech while the current segment plays. */
  private async fetchAhead(track: CardAudioTrack, segment: CardAudioSegment, signal: AbortSignal) {
    const firstWords = (segments: readonly CardAudioSegment[]) =>
      segments.find((each) => each.kind === "speech");
    let words = firstWords(track.segments.slice(track.segments.indexOf(segment) + 1));
    if (!words) {
      const { playlist, currentIndex, mode } = this.state;
      const next = playlist[(currentIndex + 1) % playlist.length]!;
      if (mode === "shuffle" || mode === "loopOne" || next === track.cardId) return;
      if (!this.tools.isUnlocked(next) && !this.tools.hasGem()) return;
      words = firstWords((await this.loadTrack(next))?.segments ?? []);
    }
    if (words && !signal.aborted) await this.tools.fetchVoice(words);
  }

  /** `undefined` at the end of a list that is played once. */
  private indexAfter(): number | undefined {
    const { mode, currentIndex, playlist } = this.state;
    if (mode === "shuffle") return this.anyOther();
    if (currentIndex + 1 < playlist.length) return currentIndex + 1;
    return mode === "loopAll" ? 0 : undefined;
  }

  private anyOther(): number {
    const { currentIndex, playlist } = this.state;
    if (playlist.length < 2) return 0;
    const steps = 1 + Math.floor(Math.random() * (playlist.length - 1));
    return (currentIndex + steps) % playlist.length;
  }
}
