import type { GameMode } from "../../src/core/net/contract/game";
import type { Text } from "../../src/core/text/Text";

interface ModeTerms {
  readonly name: Text;
  /** False while no app can play it, or it is being mended. */
  readonly isOpen: boolean;
  /** Gems for each round. Who has just begun has ten a day. */
  readonly price: number;
  readonly rounds: number;
  readonly answerSeconds: number;
  readonly betSeconds: number;
  readonly players: {
    /** The server's own players fill the seats up to here. */
    readonly least: number;
    /** Nobody waits any longer once so many have come. */
    readonly most: number;
  };
  /** After so long, whoever waits plays with those who are there. */
  readonly patienceMs: number;
}

const duel = {
  price: 1,
  answerSeconds: 15,
  betSeconds: 5,
  players: { least: 2, most: 2 },
  patienceMs: 10_000,
};

/** The one place that says what can be played, with how many, and for how much. */
export const modes: Readonly<Record<GameMode, ModeTerms>> = {
  roulette: { ...duel, name: { zh: "俄罗斯轮盘", en: "Roulette" }, isOpen: true, rounds: 6 },
  survival: { ...duel, name: { zh: "绝境生存", en: "Survival" }, isOpen: true, rounds: 6, patienceMs: 6000 },
  speed: { ...duel, name: { zh: "抢位速答", en: "Speed Buzz" }, isOpen: true, rounds: 5, patienceMs: 7000 },
  relay: {
    ...duel,
    name: { zh: "接力闯关", en: "Relay" },
    isOpen: true,
    rounds: 5,
    players: { least: 2, most: 4 },
    patienceMs: 6000,
  },
  blind: { ...duel, name: { zh: "盲注博弈", en: "Blind Bet" }, isOpen: true, rounds: 5 },
  arena: {
    ...duel,
    name: { zh: "车轮擂台", en: "Arena" },
    isOpen: true,
    rounds: 6,
    players: { least: 3, most: 6 },
    patienceMs: 8000,
  },
  turn_duel: { ...duel, name: { zh: "轮答对决", en: "Turn Duel" }, isOpen: true, rounds: 6 },
};
