import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { service } from "../../../core/state/service";
import { preferenceStoreProvider } from "../../../core/state/services";
import type { Language } from "../../../core/text/Text";
import { deviceVoice } from "../../../platform/SystemVoice";
import { deviceSoundEffects } from "../../../platform/soundEffects";
import { takeSoundFloor } from "../../../platform/soundFloor";
import type { GameVoiceEvent } from "./announcements";
import { GameAudioService } from "./GameAudioService";
import { loadGameAudioSettings } from "./gameAudioSettings";
import type { GameSfxCue } from "./gameCues";

/** What is heard of a game. Nobody waits for it. */
export interface GameSounds {
  /** At once: a tap or the turning wheel cannot wait until somebody has finished speaking. */
  playSfx(cue: GameSfxCue): void;
  /** First the cue, then the words, one announcement after the other. */
  announce(events: GameVoiceEvent | readonly GameVoiceEvent[], cue?: GameSfxCue): void;
  /** The game is left. */
  hush(): void;
  /** Whether the phone has words for the announcer in that language. */
  canSpeak(language: Language): boolean;
}

export const gameSoundsProvider = service<GameSounds>("gameSoundsProvider", (get) => {
  const preferences = get(preferenceStoreProvider);
  const language = get(screenLanguageProvider);
  return new GameAudioService({
    effects: deviceSoundEffects(),
    announcer: deviceSoundEffects(),
    voice: deviceVoice(),
    settings: () => loadGameAudioSettings(preferences, language),
    takeFloor: takeSoundFloor,
  });
});
