import { type GameMode, teamLives } from "../../../src/core/net/contract/gameModes";
import type { GameRoom, Given, Seat, Uid } from "./GameRoom";

/** All that makes a mode different from the others, beside what phones know as well. It changes nothing in a room. */
interface ModeRules {
  /** False while no app can play it, or it is being mended. */
  readonly isOpen: boolean;
  /** Gems for each round. Who has just begun has ten a day. */
  readonly price: number;
  readonly rounds: number;
  readonly players: {
    /** The server's own players fill the seats up to here. */
    readonly least: number;
    /** Nobody waits any longer once so many have come. */
    readonly most: number;
  };
  /** At the start. Modes without lives show none. */
  lives(rounds: number): number;
  /** How an answer changes them. */
  readonly life?: { readonly right: number; readonly wrong: number };
  /** Who may answer the next question, and whom the phones show with it. */
  ask(room: GameRoom, random: () => number): { asked: readonly Uid[]; active: Uid; spinner?: Uid };
  /** Who gets a chance with the same question after a wrong answer: one other, whoever buzzes next, or the next of a team. */
  readonly afterMistake?: "other" | "buzzer" | "teammate";
  /** Whose turn it is after a round. */
  nextOrder?(room: GameRoom, random: () => number): readonly Uid[];
  /** Whether it is over before all questions are asked. */
  isDecided?(room: GameRoom): boolean;
  /** Where being right does not make a round one's own. */
  winnerOfRound?(room: GameRoom): Uid | undefined;
  /** What decides the match, the most important first; more is better. */
  score(seat: Seat): readonly number[];
}

export const playing = ({ seats }: GameRoom) => seats.filter(({ isOut }) => !isOut);
const order = (room: GameRoom) => room.order.filter((uid) => playing(room).some((seat) => seat.uid === uid));
const everybody = (room: GameRoom) => ({ asked: order(room), active: 0 });
const inTurn = (room: GameRoom) => ({ asked: order(room).slice(0, 1), active: order(room)[0]! });

const byAnswers = ({ correct, timeMs }: Seat) => [correct, -timeMs];

/** The wheel is fair: nobody is chosen a third time running. */
function chosenByWheel({ chosen, ...room }: GameRoom, random: () => number): Uid {
  const players = order({ chosen, ...room });
  const [last, before] = chosen.slice(-2).reverse();
  const free = last === before ? players.filter((uid) => uid !== last) : players;
  return free[Math.floor(random() * free.length)] ?? players[0]!;
}

/** The champion stays while right, unless the challenger was right first. Where both are wrong, anybody may follow. */
function afterChallenge(room: GameRoom, random: () => number): readonly Uid[] {
  const [champion, challenger, ...others] = order(room);
  if (challenger === undefined) return order(room);
  const time = (given: Given | undefined) => (given?.isRight ? given.timeMs : Number.POSITIVE_INFINITY);
  const [defended, attacked] = [time(room.given.get(champion!)), time(room.given.get(challenger))];
  if (attacked < defended) return [challenger, ...others, champion!];
  if (defended < Number.POSITIVE_INFINITY) return [champion!, ...others, challenger];
  const waiting = [...others, challenger];
  const next = waiting[Math.floor(random() * waiting.length)]!;
  return [next, ...waiting.filter((uid) => uid !== next), champion!];
}

/** Of a round with bets. Who is right wins; of two who are, the surer one, then the faster; of two who are not, the less sure one. */
function winnerOfBets({ given, bets }: GameRoom): Uid | undefined {
  const scores = [...given].map(([uid, { isRight, timeMs }]) => {
    const bet = bets.get(uid) ?? 1;
    return { uid, score: isRight ? [1, bet, -timeMs] : [0, -bet, 0] };
  });
  const [first, second] = scores.sort(
    (one, other) =>
      other.score.map((value, index) => value - one.score[index]!).find((value) => value !== 0) ?? 0,
  );
  const isTie = first && second && first.score.every((value, index) => value === second.score[index]);
  return isTie ? undefined : first?.uid;
}

const duel = {
  isOpen: true,
  price: 1,
  players: { least: 2, most: 2 },
  lives: () => 3,
  score: byAnswers,
} satisfies Partial<ModeRules>;

export const modeRules: Readonly<Record<GameMode, ModeRules>> = {
  roulette: {
    ...duel,
    rounds: 6,
    life: { right: 0, wrong: -1 },
    ask(room, random) {
      const active = chosenByWheel(room, random);
      return { asked: [active], active, spinner: room.seats[(room.round - 1) % room.seats.length]!.uid };
    },
    afterMistake: "other",
    // As many right answers are a draw, whoever was faster.
    score: ({ correct }) => [correct],
  },
  survival: {
    ...duel,
    rounds: 6,
    lives: (rounds) => (rounds <= 5 ? 1 : rounds <= 10 ? 2 : 3),
    life: { right: 1, wrong: -1 },
    ask: everybody,
    isDecided: (room) => playing(room).some(({ lives }) => lives < 1),
    score: (seat) => [Math.min(seat.lives, 1), ...byAnswers(seat)],
  },
  speed: {
    ...duel,
    rounds: 5,
    // Whoever buzzes will be.
    ask: () => ({ asked: [], active: 0 }),
    afterMistake: "buzzer",
  },
  relay: {
    ...duel,
    rounds: 5,
    players: { least: 2, most: 4 },
    lives: () => teamLives,
    life: { right: 0, wrong: -1 },
    ask: inTurn,
    afterMistake: "teammate",
    isDecided: ({ seats }) => seats[0]!.lives < 1,
    // All have passed, or none has.
    score: () => [0],
  },
  blind: {
    ...duel,
    rounds: 5,
    ask: everybody,
    winnerOfRound: winnerOfBets,
    score: (seat) => [seat.wins, ...byAnswers(seat)],
  },
  arena: {
    ...duel,
    rounds: 6,
    players: { least: 3, most: 6 },
    ask(room) {
      const [champion, challenger] = order(room);
      return { asked: order(room).slice(0, 2), active: champion!, spinner: challenger };
    },
    nextOrder: afterChallenge,
  },
  turn_duel: { ...duel, rounds: 6, ask: inTurn },
};

/** Negative where the first is better. */
export function compareSeats(mode: GameMode) {
  return (one: Seat, other: Seat) => {
    const scores = modeRules[mode].score(other);
    const difference = modeRules[mode].score(one).map((value, index) => scores[index]! - value);
    return difference.find((value) => value !== 0) ?? 0;
  };
}
