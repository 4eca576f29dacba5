import { AppLogger } from "../../../core/AppLogger";
import type { Language } from "../../../core/text/Text";
import type { SystemVoice } from "../../../platform/SystemVoice";
import type { SoundEffects } from "../../../platform/soundEffects";
import { announcementOf, type GameVoiceEvent } from "./announcements";
import type { GameAudioSettings } from "./gameAudioSettings";
import { fileOfCue, type GameSfxCue, gapsAfterCues } from "./gameCues";

interface Tools {
  /** Separate players, so that a tap does not interrupt an announcement. */
  effects: SoundEffects;
  announcer: SoundEffects;
  voice: SystemVoice;
  settings(): GameAudioSettings;
  /** Stops the other sounds of the app. When one of them starts again, it calls `silenceMe`. */
  requestFocus(silenceMe: () => void): void;
}

const defaultGapMs = 400;
/** Timeout for a sound that does not report its end. */
const timeoutMs = 4000;
/** A pause after each sound. */
const marginMs = 60;

const locales = { zh: "zh-CN", en: "en-US" } satisfies Record<Language, string>;

/** Plays the sounds of matches. The phone's own voice speaks the announcements, or a sound replaces them. */
export class GameAudioService {
  private languages: readonly string[] = [];
  private queue: Promise<void> = Promise.resolve();
  private latestId = 0;
  private silencer = new AbortController();

  constructor(private readonly tools: Tools) {
    // Loaded in advance, so that no announcement waits for it.
    tools.voice.languages().then((languages) => {
      this.languages = languages.map((language) => language.slice(0, 2).toLowerCase());
    }, AppLogger.debug);
  }

  canSpeak(language: Language): boolean {
    return this.languages.includes(language);
  }

  playSfx(cue: GameSfxCue) {
    if (this.tools.settings().hasEffects) void this.tools.effects.play(fileOfCue(cue));
  }

  announce(events: GameVoiceEvent | readonly GameVoiceEvent[], cue?: GameSfxCue) {
    this.tools.requestFocus(this.stop);
    this.latestId += 1;
    const id = this.latestId;
    const { signal } = this.silencer;
    this.queue = this.queue.then(async () => {
      // Skips announcements that are outdated by a newer one.
      if (id !== this.latestId || signal.aborted) return;
      if (cue) await this.playAndWait(cue, signal, gapsAfterCues[cue] ?? defaultGapMs);
      for (const event of [events].flat()) {
        if (signal.aborted) return;
        await this.say(event, signal, cue);
      }
    });
  }

  readonly stop = () => {
    this.silencer.abort();
    this.silencer = new AbortController();
    this.tools.announcer.stop();
  };

  private async say(event: GameVoiceEvent, signal: AbortSignal, cue?: GameSfxCue) {
    const { words, standIn } = announcementOf(event);
    const { hasVoice, language } = this.tools.settings();
    if (hasVoice && this.canSpeak(language)) {
      const controller = new AbortController();
      const speech = this.tools.voice
        .speak({ text: words[language], lang: locales[language] }, controller.signal)
        .then(
          () => true,
          (error) => AppLogger.warning(`[GameAudio] 人声播放失败，降级音效 ${standIn}`, error),
        );
      const isSpoken = await Promise.race([speech, pause(timeoutMs, signal).then(() => true)]);
      controller.abort();
      if (isSpoken) return;
    }
    // The cue may already have been this sound.
    if (standIn && standIn !== cue) await this.playAndWait(standIn, signal);
  }

  /** Plays a sound and waits until it is over, but at most for `gapMs`. */
  private async playAndWait(cue: GameSfxCue, signal: AbortSignal, gapMs = timeoutMs) {
    if (!this.tools.settings().hasEffects) return;
    const length = await Promise.race([this.tools.announcer.play(fileOfCue(cue)), pause(timeoutMs, signal)]);
    if (length) await pause(Math.min(length + marginMs, gapMs, timeoutMs), signal);
  }
}

function pause(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      signal.removeEventListener("abort", end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    signal.addEventListener("abort", end);
    if (signal.aborted) end();
  });
}
