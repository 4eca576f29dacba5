import { AppLogger } from "../../../../core/AppLogger";
import { isHushed, type SoundPlace } from "../../../../platform/playSound";
import { hasSoundFloor, takeSoundFloor } from "../../../../platform/soundFloor";
import type { AudioContentToken, ContentToken, TtsContentToken } from "../../contentTokens";
import type { CardSound, CardSpeaker } from "./cardSound";
import { isFromWeb } from "./mediaReference";

export type PlayableToken = AudioContentToken | TtsContentToken;

/** Decks name films with the same tag as sounds. */
export const isVideo = (token: AudioContentToken): boolean =>
  /\.(mp4|m4v|mov|webm|ogv|mkv|avi)$/i.test(token.fileName);

/** Films, and sounds of the web: whoever made the deck would learn who studies it, so the learner decides. */
export const startsByHand = (token: AudioContentToken): boolean =>
  isVideo(token) || isFromWeb(token.fileName);

/** Every sound and speech passage of a side, in reading order, also those inside questions, blanks and options. */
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
  /** The answer side repeats what the question side has played. */
  replayq: boolean;
}

/** What a side plays by itself. */
export function autoplayTokens({ tokens, isAnswerSide, replayq }: AutoplayOptions): PlayableToken[] {
  const isRepeated = (token: PlayableToken) =>
    token.kind === "audio" ? token.isFromFrontSide : token.questionSide;
  return playableTokens(tokens).filter((token) => !isAnswerSide || replayq || !isRepeated(token));
}

const logFailure = (error: unknown) => AppLogger.warning("[Autoplay] skipped", error);

let latest: Promise<void> = Promise.resolve();

/** When the card that is heard has said what it had to say, or was stopped. */
export const cardFallsSilent = (): Promise<void> => latest;

/**
 * Plays sounds and speech one after the other; nothing else starts playback, so no two talk at once. What fails counts
 * as played.
 */
export class AutoplayQueue {
  private active?: PlayableToken;
  /** How far the sound is that plays, or that was paused last. */
  private place?: SoundPlace & { readonly token: PlayableToken };
  private run = new AbortController();
  private readonly listeners = new Set<() => void>();

  constructor(
    private readonly sound: CardSound,
    private readonly speaker: CardSpeaker,
  ) {}

  /** Stops what is playing and starts with the first of these. */
  play(tokens: readonly PlayableToken[], onFailure = logFailure): Promise<void> {
    const run = this.playEach(tokens, onFailure);
    if (tokens.length > 0) latest = run;
    return run;
  }

  readonly stop = () => {
    this.run.abort();
    this.activate(undefined);
  };

  readonly wasLastHeard = () => hasSoundFloor(this.stop);

  /** Who plays the same sound next goes on there; a voice begins anew. */
  readonly pause = () => {
    const { place } = this;
    this.stop();
    this.tell(place);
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
    if (tokens.length > 0) takeSoundFloor(this.stop);
    for (const token of tokens) {
      const from = this.placeOf(token)?.at;
      const onPlace = (place: SoundPlace) => this.tell({ ...place, token });
      this.activate(token);
      try {
        if (token.kind === "audio") await this.sound.play(token.fileName, signal, { from, onPlace });
        else await this.speaker.speak(token, signal, onPlace);
      } catch (error) {
        if (signal.aborted) return;
        // The next one would speak into the call that interrupted this one.
        if (isHushed(error)) return this.stop();
        onFailure(error);
      }
      if (signal.aborted) return;
    }
    this.activate(undefined);
  }

  private activate(token: PlayableToken | undefined) {
    if (token === this.active) return;
    this.active = token;
    this.tell(undefined);
  }

  private tell(place: typeof this.place) {
    this.place = place;
    for (const listener of this.listeners) listener();
  }
}
