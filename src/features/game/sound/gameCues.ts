import { snakeCase } from "../../../core/text/keyCase";

/** The sound effects of matches. `scripts/makeGameSounds.mjs` generates their files. */
export const gameCues = [
  "uiClick",
  "uiTab",
  "uiToast",
  "flipSoft",
  "sonarPing",
  "matchChord",
  "matchFound",
  "countdownBeep",
  "countdown",
  "startFanfare",
  "go",
  "toneCorrect",
  "correct",
  "toneWrong",
  "wrong",
  "oppTurn",
  "buzzerReady",
  "buzzerHit",
  "buzzReopen",
  "wheelSpin",
  "wheelLand",
  "itemUse",
  "buff",
  "win",
  "lose",
  "settlementVictory",
  "settlementDraw",
  "settlementDefeat",
] as const;
export type GameSfxCue = (typeof gameCues)[number];

export const fileOfCue = (cue: GameSfxCue) => `game/${snakeCase(cue)}.mp3`;

const untilItsEnd = Number.POSITIVE_INFINITY;

/** How long the next sound waits at most after the start of a cue, in milliseconds. By default 400. */
export const gapsAfterCues: Partial<Record<GameSfxCue, number>> = {
  buzzerReady: 120,
  buzzReopen: 120,
  buzzerHit: 200,
  countdownBeep: 150,
  countdown: 150,
  matchChord: untilItsEnd,
  startFanfare: untilItsEnd,
  settlementVictory: untilItsEnd,
  settlementDraw: untilItsEnd,
  settlementDefeat: untilItsEnd,
};
