import type { Text } from "../../text/Text";

/** In the order of the lobby. */
export const gameModes = ["roulette", "survival", "speed", "relay", "blind", "arena", "turn_duel"] as const;
export type GameMode = (typeof gameModes)[number];

/** What app and server both know about a mode. `gameModeInfos` has the app's part, `modeRules` the other. */
interface SharedModeRules {
  readonly name: Text;
  /** After this time without other learners, AI players join. */
  readonly aiJoinsAfterMs: number;
  /** The number of rounds if the server does not send it. The default is 5. */
  readonly usualRounds?: number;
  /** Gives both players the same number of questions. */
  readonly hasEvenRounds?: true;
  /** What happens before the answers, unless all players answer at once. */
  readonly opensWith?: "bet" | "wheel" | "buzzer";
  /** All players are one team. They share their lives, and win or lose together. */
  readonly isTeam?: true;
}

export const sharedModeRules: Readonly<Record<GameMode, SharedModeRules>> = {
  roulette: {
    name: { zh: "俄罗斯轮盘", en: "Roulette" },
    aiJoinsAfterMs: 10_000,
    usualRounds: 10,
    opensWith: "wheel",
  },
  survival: { name: { zh: "绝境生存", en: "Survival" }, aiJoinsAfterMs: 6000 },
  speed: {
    name: { zh: "抢位速答", en: "Speed Buzz" },
    aiJoinsAfterMs: 7000,
    opensWith: "buzzer",
  },
  relay: { name: { zh: "接力闯关", en: "Relay" }, aiJoinsAfterMs: 6000, isTeam: true },
  blind: { name: { zh: "盲注博弈", en: "Blind Bet" }, aiJoinsAfterMs: 10_000, opensWith: "bet" },
  arena: { name: { zh: "车轮擂台", en: "Arena" }, aiJoinsAfterMs: 8000 },
  turn_duel: {
    name: { zh: "轮答对决", en: "Turn Duel" },
    aiJoinsAfterMs: 10_000,
    usualRounds: 10,
    hasEvenRounds: true,
  },
};

/** The lives that a team starts with. */
export const teamLives = 5;

/** Limits the number of rounds, since each one needs a different question of the deck. */
export function roundsWith(questions: number, { mode, wanted }: { mode: GameMode; wanted: number }): number {
  const rounds = Math.min(wanted, questions);
  return sharedModeRules[mode].hasEvenRounds ? rounds - (rounds % 2) : rounds;
}

export const usualRounds = (mode: string) => sharedModeRules[mode as GameMode]?.usualRounds ?? 5;
