import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { service } from "../../../core/state/service";
import { preferenceStoreProvider } from "../../../core/state/services";
import type { Language } from "../../../core/text/Text";
import { requestAudioFocus } from "../../../platform/audioFocus";
import { deviceVoice } from "../../../platform/SystemVoice";
import { deviceSoundEffects } from "../../../platform/soundEffects";
import type { GameVoiceEvent } from "./announcements";
import { GameAudioService } from "./GameAudioService";
import { loadGameAudioSettings } from "./gameAudioSettings";
import type { GameSfxCue } from "./gameCues";

/** The sounds of a match. No method waits for them. */
export interface GameSounds {
  /** Plays a sound effect at once, even during an announcement. */
  playSfx(cue: GameSfxCue): void;
  /** Queues an announcement: first the cue, then the words. */
  announce(events: GameVoiceEvent | readonly GameVoiceEvent[], cue?: GameSfxCue): void;
  /** Stops the announcements when the match is left. */
  stop(): void;
  /** Whether the phone has a voice for this language. */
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
    requestFocus: requestAudioFocus,
  });
});
