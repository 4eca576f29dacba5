import { snakeCase } from "../../../core/text/keyCase";

/** The short sounds of games. `scripts/makeGameSounds.mjs` makes their files. */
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

const longest = Number.POSITIVE_INFINITY;

/** How soon something may follow, in milliseconds; usually after 400. */
export const gapsAfterCues: Partial<Record<GameSfxCue, number>> = {
  buzzerReady: 120,
  buzzReopen: 120,
  buzzerHit: 200,
  countdownBeep: 150,
  countdown: 150,
  matchChord: longest,
  startFanfare: longest,
  settlementVictory: longest,
  settlementDraw: longest,
  settlementDefeat: longest,
};
