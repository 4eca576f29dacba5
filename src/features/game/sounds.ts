import { service } from "../../core/state/service";

export type GameSfxCue =
  | "sonarPing"
  | "matchChord"
  | "countdownBeep"
  | "countdown"
  | "startFanfare"
  | "flipSoft"
  | "toneCorrect"
  | "toneWrong"
  | "uiClick"
  | "uiTab";

export type GameVoiceEvent =
  | "matchFound"
  | "countdown3"
  | "countdown2"
  | "countdown1"
  | "gameStart"
  | "yourTurn"
  | "oppTurn"
  | "correct"
  | "wrong"
  | "timeout"
  | "oppCorrect"
  | "oppWrong"
  | "victory"
  | "tie"
  | "defeat";

/** What is heard of a game. */
export interface GameSounds {
  playSfx(cue: GameSfxCue): void;
  /** First the cue, then the words. */
  announce(event: GameVoiceEvent, cue?: GameSfxCue): void;
}

/** Games are silent unless the app puts sounds in. */
export const gameSoundsProvider = service<GameSounds>("gameSoundsProvider", () => ({
  playSfx: () => {},
  announce: () => {},
}));
