import type { Text } from "../../text/Text";

/** In the order in which the lobby shows them. */
export const gameModes = ["roulette", "survival", "speed", "relay", "blind", "arena", "turn_duel"] as const;
export type GameMode = (typeof gameModes)[number];

/** What phone and server both know of a mode. What each does with it, `gameModeInfos` and `modeRules` say. */
interface SharedModeRules {
  readonly name: Text;
  /** After so long without other learners, the server's own players step in. */
  readonly aiStepsInMs: number;
  /** Where a server does not say how many there are; otherwise five. */
  readonly usualRounds?: number;
  /** So that all have as many questions. */
  readonly hasEvenRounds?: true;
  /** What comes before the answers, where not everybody begins at once. */
  readonly opensWith?: "bet" | "wheel" | "buzzer";
  /** All play together. They share their lives, and pass or fail. */
  readonly isTeam?: true;
}

export const sharedModeRules: Readonly<Record<GameMode, SharedModeRules>> = {
  roulette: {
    name: { zh: "俄罗斯轮盘", en: "Roulette" },
    aiStepsInMs: 10_000,
    usualRounds: 10,
    opensWith: "wheel",
  },
  survival: { name: { zh: "绝境生存", en: "Survival" }, aiStepsInMs: 6000 },
  speed: {
    name: { zh: "抢位速答", en: "Speed Buzz" },
    aiStepsInMs: 7000,
    opensWith: "buzzer",
  },
  relay: { name: { zh: "接力闯关", en: "Relay" }, aiStepsInMs: 6000, isTeam: true },
  blind: { name: { zh: "盲注博弈", en: "Blind Bet" }, aiStepsInMs: 10_000, opensWith: "bet" },
  arena: { name: { zh: "车轮擂台", en: "Arena" }, aiStepsInMs: 8000 },
  turn_duel: {
    name: { zh: "轮答对决", en: "Turn Duel" },
    aiStepsInMs: 10_000,
    usualRounds: 10,
    hasEvenRounds: true,
  },
};

/** With which a team begins. */
export const teamLives = 5;

/** Each round asks another question of the deck. */
export function roundsWith(questions: number, { mode, wanted }: { mode: GameMode; wanted: number }): number {
  const rounds = Math.min(wanted, questions);
  return sharedModeRules[mode].hasEvenRounds ? rounds - (rounds % 2) : rounds;
}

export const usualRounds = (mode: string) => sharedModeRules[mode as GameMode]?.usualRounds ?? 5;
