import { AppLogger } from "../../../../core/AppLogger";
import { hasAudioFocus, requestAudioFocus } from "../../../../platform/audioFocus";
import { type SoundPlace, wasInterrupted } from "../../../../platform/playSound";
import type { AudioContentToken, ContentToken, TtsContentToken } from "../../contentTokens";
import type { CardSound, CardSpeaker } from "./cardSound";
import { isFromWeb } from "./mediaReference";

export type PlayableToken = AudioContentToken | TtsContentToken;

/** Decks use the same tag for videos as for sounds. */
export const isVideo = (token: AudioContentToken): boolean =>
  /\.(mp4|m4v|mov|webm|ogv|mkv|avi)$/i.test(token.fileName);

/** Whether a sound needs a tap: videos, and web files, whose server would learn who studies the deck. */
export const startsByHand = (token: AudioContentToken): boolean =>
  isVideo(token) || isFromWeb(token.fileName);

/** Returns the sounds and speech of a side in reading order, also from within questions and options. */
function playableTokens(tokens: readonly ContentToken[]): PlayableToken[] {
  return tokens.flatMap((token): PlayableToken[] => {
    switch (token.kind) {
      case "audio":
        return startsByHand(token) ? [] : [token];
      case "tts":
        return [token];
      case "qa":
        return playableTokens([...token.questionTokens, ...token.answerTokens]);
      case "clozeGroup":
      case "clozeExtra":
        return playableTokens(token.tokens);
      case "choiceGroup":
        return playableTokens([...token.options.flatMap((option) => option.tokens), ...token.exp]);
      default:
        return [];
    }
  });
}

export interface AutoplayOptions {
  tokens: readonly ContentToken[];
  isAnswerSide: boolean;
  /** Whether the answer side repeats the sounds of the question side. */
  replayq: boolean;
}

/** Returns the sounds that a side plays automatically. */
export function autoplayTokens({ tokens, isAnswerSide, replayq }: AutoplayOptions): PlayableToken[] {
  const isRepeated = (token: PlayableToken) =>
    token.kind === "audio" ? token.isFromFrontSide : token.questionSide;
  return playableTokens(tokens).filter((token) => !isAnswerSide || replayq || !isRepeated(token));
}

const logFailure = (error: unknown) => AppLogger.warning("[Autoplay] A sound was skipped", error);

let latest: Promise<void> = Promise.resolve();

/** Resolves when the current card's sounds have ended or were stopped. */
export const waitForCardSounds = (): Promise<void> => latest;

/**
 * Plays sounds and speech one after the other, and skips those that fail. All playback on cards goes through
 * it, so that two sounds never overlap.
 */
export class AutoplayQueue {
  private active?: PlayableToken;
  /** The position in the current sound, or in the one that was paused last. */
  private place?: SoundPlace & { readonly token: PlayableToken };
  private run = new AbortController();
  private readonly listeners = new Set<() => void>();

  constructor(
    private readonly sound: CardSound,
    private readonly speaker: CardSpeaker,
  ) {}

  /** Stops the current playback and plays these tokens. */
  play(tokens: readonly PlayableToken[], onFailure = logFailure): Promise<void> {
    const run = this.playEach(tokens, onFailure);
    if (tokens.length > 0) latest = run;
    return run;
  }

  readonly stop = () => {
    this.run.abort();
    this.activate(undefined);
  };

  /** Whether no other sound in the app has started since. */
  readonly hasFocus = () => hasAudioFocus(this.stop);

  /** The next `play` of the same sound resumes it. Speech starts again. */
  readonly pause = () => {
    const { place } = this;
    this.stop();
    this.setPlace(place);
  };

  readonly placeOf = (token: PlayableToken): SoundPlace | undefined =>
    this.place?.token === token ? this.place : undefined;

  readonly activeToken = (): PlayableToken | undefined => this.active;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  private async playEach(tokens: readonly PlayableToken[], onFailure: typeof logFailure): Promise<void> {
    this.run.abort();
    this.run = new AbortController();
    const { signal } = this.run;
    if (tokens.length > 0) requestAudioFocus(this.stop);
    for (const token of tokens) {
      const from = this.placeOf(token)?.at;
      const onPlace = (place: SoundPlace) => this.setPlace({ ...place, token });
      this.activate(token);
      try {
        if (token.kind === "audio") await this.sound.play(token.fileName, signal, { from, onPlace });
        else await this.speaker.speak(token, signal, onPlace);
      } catch (error) {
        if (signal.aborted) return;
        // The next passage would speak into the phone call that interrupted this one. The run is not aborted,
        // so that the phone can resume the sound after the call, until the learner moves on.
        if (wasInterrupted(error)) return this.activate(undefined);
        onFailure(error);
      }
      if (signal.aborted) return;
    }
    this.activate(undefined);
  }

  private activate(token: PlayableToken | undefined) {
    if (token === this.active) return;
    this.active = token;
    this.setPlace(undefined);
  }

  private setPlace(place: typeof this.place) {
    this.place = place;
    for (const listener of this.listeners) listener();
  }
}
