import { AppLogger } from "../../../core/AppLogger";
import type { CardId } from "../../../core/db/ids";
import { Watched } from "../../../core/state/Watched";
import type { Text } from "../../../core/text/Text";
import { isHushed } from "../../../platform/playSound";
import type { SpokenText } from "../../../platform/SystemVoice";
import { takeSoundFloor } from "../../../platform/soundFloor";
import { type CardAudioSegment, type CardAudioTrack, startOfSegment } from "./CardAudioTrack";
import { texts } from "./texts";

const playModes = ["sequence", "loopAll", "loopOne", "shuffle"] as const;
export type PlayMode = (typeof playModes)[number];

export interface CardAudioPlayerState {
  /** Whose cards they are. */
  readonly title: string;
  readonly playlist: readonly CardId[];
  readonly currentIndex: number;
  /** Of the current card; for a moment after a change still of the one before. */
  readonly track?: CardAudioTrack;
  readonly segmentIndex: number;
  /** When the segment began, on the page's own clock; infinite while its voice is being fetched. */
  readonly segmentSince: number;
  readonly isPlaying: boolean;
  readonly mode: PlayMode;
  readonly error?: Text;
  /** The card waits for a gem. */
  readonly needsGem: boolean;
}

/** After so many cards in a row nobody is there to speak. Going on would only lose the learner's place. */
const mostMute = 3;

/** Between two cards, or the next question would sound like a part of the answer. */
const breathMs = 800;

const nothing: CardAudioPlayerState = {
  title: "",
  playlist: [],
  currentIndex: 0,
  segmentIndex: 0,
  segmentSince: 0,
  isPlaying: false,
  mode: "sequence",
  needsGem: false,
};

/** Each sound ends with its promise, or when the signal stops it. */
export interface CardAudioTools {
  loadTrack(cardId: CardId): Promise<CardAudioTrack | undefined>;
  /** Whether none of these cards is there any more. */
  areGone(cardIds: readonly CardId[]): Promise<boolean>;
  /** True when it was the server's voice. */
  speak(passage: SpokenText, signal: AbortSignal): Promise<boolean>;
  playFile(fileName: string, signal: AbortSignal): Promise<void>;
  playSilence(milliseconds: number, signal: AbortSignal): Promise<void>;
  /** True when the server's voice lies ready for this text. */
  fetchVoice(passage: SpokenText): Promise<boolean>;
  /** The server's voice costs a gem for each card, once for ever. */
  isUnlocked(cardId: CardId): boolean;
  hasGem(): boolean;
  /** Spends the gem. */
  unlock(cardId: CardId): void;
}

/**
 * Reads cards aloud, one after another. Whatever the learner does ends the run that sounds and begins another, so
 * nothing of the old one is heard or moves the list on.
 */
export class CardAudioPlayer extends Watched<CardAudioPlayerState> {
  private run = new AbortController();

  constructor(private readonly tools: CardAudioTools) {
    super(nothing);
  }

  setPlaylist(title: string, playlist: readonly CardId[], start = 0) {
    const currentIndex = Math.max(0, Math.min(start, playlist.length - 1));
    this.state = { ...nothing, mode: playlist.length > 0 ? this.state.mode : nothing.mode };
    this.begin({ title, playlist, currentIndex, isPlaying: playlist.length > 0 });
  }

  readonly close = () => this.setPlaylist("", []);

  readonly resume = () => this.begin({ isPlaying: true });

  readonly pause = () => this.begin({ isPlaying: false });

  readonly togglePlay = () => (this.state.isPlaying ? this.pause() : this.resume());

  readonly next = () => {
    const index = this.indexAfter();
    if (index === undefined) this.begin({ currentIndex: 0, segmentIndex: 0, isPlaying: false });
    else this.playAt(index);
  };

  readonly previous = () => {
    const { mode, currentIndex, playlist } = this.state;
    this.playAt(mode === "shuffle" ? this.anyOther() : (currentIndex || playlist.length) - 1);
  };

  playAt(currentIndex: number) {
    this.begin({ currentIndex, segmentIndex: 0, isPlaying: true });
  }

  /** Goes to the segment that is heard then: speech can only begin at its first word. */
  seekTo(milliseconds: number) {
    const { track } = this.state;
    if (!track || track.segments.length === 0) return;
    const after = track.segments.findIndex((_, index) => startOfSegment(track, index + 1) > milliseconds);
    this.begin({ segmentIndex: after < 0 ? track.segments.length - 1 : after });
  }

  cyclePlayMode(): PlayMode {
    const mode = playModes[(playModes.indexOf(this.state.mode) + 1) % playModes.length]!;
    this.change({ mode });
    return mode;
  }

  /** Somebody has seen it. */
  clearGemPrompt() {
    this.change({ needsGem: false });
  }

  /** Ends what sounds, and goes on from where the state now is. */
  private begin(change: Partial<CardAudioPlayerState>) {
    this.run.abort();
    this.run = new AbortController();
    this.change({ error: undefined, needsGem: false, segmentSince: performance.now(), ...change });
    if (this.state.playlist.length === 0) return;
    if (this.state.isPlaying) takeSoundFloor(this.pause);
    void this.read(this.run.signal);
  }

  private async read(signal: AbortSignal) {
    let silentCards = 0;
    /** The places of cards that have something to say, and could not. */
    let mute: number[] = [];
    while (!signal.aborted) {
      const track = await this.loadCurrentTrack();
      // Where the collection does not answer, the log knows of it already.
      const isListGone = !track && (await this.tools.areGone(this.state.playlist).catch(() => false));
      if (signal.aborted) return;
      if (isListGone) return this.close();
      this.change({ track });
      if (!this.state.isPlaying) return;
      const hasSounded = track !== undefined && (await this.readTrack(track, signal));
      if (signal.aborted) return;
      const { mode, playlist, currentIndex } = this.state;
      silentCards = hasSounded ? 0 : silentCards + 1;
      if (hasSounded) mute = [];
      else if (track?.segments.length) mute.push(currentIndex);
      const next = mode === "loopOne" ? currentIndex : this.indexAfter();
      const isMute = mute.length >= (next === undefined ? 1 : mostMute);
      if (isMute || silentCards >= (mode === "loopOne" ? 1 : playlist.length))
        return this.begin({
          currentIndex: mute[0] ?? currentIndex,
          segmentIndex: 0,
          isPlaying: false,
          error: texts.nothingSounds,
        });
      if (next === undefined) return this.next();
      if (hasSounded) await this.tools.playSilence(breathMs, signal).catch(() => {});
      const nextTrack = await this.loadTrack(playlist[next]!);
      if (signal.aborted) return;
      this.change({ currentIndex: next, segmentIndex: 0, track: nextTrack });
    }
  }

  private async loadCurrentTrack(): Promise<CardAudioTrack | undefined> {
    const { playlist, currentIndex, track } = this.state;
    const cardId = playlist[currentIndex]!;
    return track?.cardId === cardId ? track : this.loadTrack(cardId);
  }

  private loadTrack(cardId: CardId): Promise<CardAudioTrack | undefined> {
    return this.tools.loadTrack(cardId).catch((error) => {
      AppLogger.warning(`[CardAudioPlayer] card ${cardId} cannot be read`, error);
      return undefined;
    });
  }

  /** True when anything was heard. What fails is passed over. */
  private async readTrack(track: CardAudioTrack, signal: AbortSignal): Promise<boolean> {
    let hasSounded = false;
    for (let index = this.state.segmentIndex; index < track.segments.length; index += 1) {
      const segment = track.segments[index]!;
      // Nobody needs time to think about what was not heard.
      if (segment.kind === "pause" && !hasSounded) continue;
      this.change({ segmentIndex: index, segmentSince: Number.POSITIVE_INFINITY });
      try {
        await this.play(segment, track, signal);
        hasSounded ||= segment.kind !== "pause";
      } catch (error) {
        if (signal.aborted) break;
        if (isHushed(error)) this.pause();
        else AppLogger.warning("[CardAudioPlayer] passed over", error);
      }
      if (signal.aborted) break;
    }
    return hasSounded;
  }

  private async play(segment: CardAudioSegment, track: CardAudioTrack, signal: AbortSignal) {
    const isSpeech = segment.kind === "speech";
    const isOnline = isSpeech && (await this.tools.fetchVoice(segment));
    if (signal.aborted) return;
    const mustPay = isOnline && !this.tools.isUnlocked(track.cardId);
    if (mustPay && !this.tools.hasGem())
      return this.begin({ isPlaying: false, error: texts.gemNeeded, needsGem: true });
    this.change({ segmentSince: performance.now() });
    void this.fetchAhead(track, segment, signal);
    if (isSpeech) {
      // Nobody pays for a sound that turns out to be none.
      if ((await this.tools.speak(segment, signal)) && mustPay) this.tools.unlock(track.cardId);
    } else if (segment.kind === "sound") await this.tools.playFile(segment.fileName, signal);
    else await this.tools.playSilence(segment.estimatedMs, signal);
  }

  /** The next words are on their way while these sound. */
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

  /** Nothing at the end of a list that is heard once. */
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
