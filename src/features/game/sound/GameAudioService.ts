import { AppLogger } from "../../../core/AppLogger";
import type { Language } from "../../../core/text/Text";
import type { SystemVoice } from "../../../platform/SystemVoice";
import type { SoundEffects } from "../../../platform/soundEffects";
import { announcementOf, type GameVoiceEvent } from "./announcements";
import type { GameAudioSettings } from "./gameAudioSettings";
import { fileOfCue, type GameSfxCue, gapsAfterCues } from "./gameCues";

interface Tools {
  /** Two of them: a tap does not cut an announcement. */
  effects: SoundEffects;
  announcer: SoundEffects;
  voice: SystemVoice;
  settings(): GameAudioSettings;
  /** Whatever else sounds in the app falls silent, and silences the game when it begins again. */
  takeFloor(silenceMe: () => void): void;
}

const usualGapMs = 400;
/** A sound that never says that it is over holds nobody up for longer. */
const longestMs = 4000;
/** After the last tone. */
const marginMs = 60;

const locales = { zh: "zh-CN", en: "en-US" } satisfies Record<Language, string>;

/** Plays the sounds of games. The phone's own voice says the words; where it has none, a sound stands in for them. */
export class GameAudioService {
  private spoken: readonly string[] = [];
  private queue: Promise<void> = Promise.resolve();
  private latest = 0;
  private silenced = new AbortController();

  constructor(private readonly tools: Tools) {
    // Known before somebody has to wait for it.
    tools.voice.languages().then((languages) => {
      this.spoken = languages.map((language) => language.slice(0, 2).toLowerCase());
    }, AppLogger.debug);
  }

  canSpeak(language: Language): boolean {
    return this.spoken.includes(language);
  }

  playSfx(cue: GameSfxCue) {
    if (this.tools.settings().hasEffects) void this.tools.effects.play(fileOfCue(cue));
  }

  announce(events: GameVoiceEvent | readonly GameVoiceEvent[], cue?: GameSfxCue) {
    this.tools.takeFloor(this.hush);
    this.latest += 1;
    const own = this.latest;
    const { signal } = this.silenced;
    this.queue = this.queue.then(async () => {
      // Only the latest news is worth telling.
      if (own !== this.latest || signal.aborted) return;
      if (cue) await this.sound(cue, signal, gapsAfterCues[cue] ?? usualGapMs);
      for (const event of [events].flat()) {
        if (signal.aborted) return;
        await this.say(event, signal, cue);
      }
    });
  }

  readonly hush = () => {
    this.silenced.abort();
    this.silenced = new AbortController();
    this.tools.announcer.stop();
  };

  private async say(event: GameVoiceEvent, signal: AbortSignal, before?: GameSfxCue) {
    const { says, standIn } = announcementOf(event);
    const { hasVoice, language } = this.tools.settings();
    if (hasVoice && this.canSpeak(language)) {
      const own = new AbortController();
      const spoken = this.tools.voice
        .speak({ text: says[language], lang: locales[language] }, own.signal)
        .then(
          () => true,
          (error) => AppLogger.warning(`[GameAudio] 人声播放失败，降级音效 ${standIn}`, error),
        );
      const isSaid = await Promise.race([spoken, pause(longestMs, signal).then(() => true)]);
      own.abort();
      if (isSaid) return;
    }
    // The same tone twice would be no news.
    if (standIn && standIn !== before) await this.sound(standIn, signal);
  }

  /** Until it is over, or for as long as the gap. */
  private async sound(cue: GameSfxCue, signal: AbortSignal, gapMs = longestMs) {
    if (!this.tools.settings().hasEffects) return;
    const length = await Promise.race([this.tools.announcer.play(fileOfCue(cue)), pause(longestMs, signal)]);
    if (length) await pause(Math.min(length + marginMs, gapMs, longestMs), signal);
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
