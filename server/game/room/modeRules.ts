import { type GameMode, teamLives } from "../../../src/core/net/contract/gameModes";
import type { GameRoom, Seat, Uid } from "./GameRoom";

/** The rules in which the modes differ. Those that phones need as well are in `sharedModeRules`. */
interface ModeRules {
  /** False if the mode cannot be played, for example during maintenance. */
  readonly isOpen: boolean;
  /** Gems per round. A new learner gets ten a day. */
  readonly price: number;
  readonly rounds: number;
  readonly players: {
    /** If fewer learners are found, AI players take the remaining seats. */
    readonly min: number;
    /** The match starts as soon as this many learners are found. */
    readonly max: number;
  };
  /** Lives at the start. Phones do not show them in modes without lives. */
  lives(rounds: number): number;
  /** How a correct or wrong answer changes the lives. */
  readonly lifeChange?: { readonly right: number; readonly wrong: number };
  /** Returns who answers the next question, and the other members of `round.question` that name players. */
  pickAnswerers(
    room: GameRoom,
    random: () => number,
  ): { answerers: readonly Uid[]; active: Uid; spinner?: Uid };
  /** Who may try the question after a wrong answer: one other player, the next to buzz, or a teammate. */
  readonly afterMistake?: "other" | "buzzer" | "teammate";
  /** The order of turns after a round. By default, players who have answered move to the end. */
  nextOrder?(room: GameRoom, random: () => number): readonly Uid[];
  /** Whether the match is over before all questions are asked. */
  isDecided?(room: GameRoom): boolean;
  /** For modes where a correct answer is not enough to win a round. */
  winnerOfRound?(room: GameRoom): Uid | undefined;
  /** The criteria that decide the match, the most important first. Higher is better. */
  score(seat: Seat): readonly number[];
}

export const remainingSeats = ({ seats }: GameRoom) => seats.filter(({ isOut }) => !isOut);
const remainingOrder = (room: GameRoom) =>
  room.order.filter((uid) => remainingSeats(room).some((seat) => seat.uid === uid));
const everybody = (room: GameRoom) => ({ answerers: remainingOrder(room), active: 0 });
const inTurn = (room: GameRoom) => ({
  answerers: remainingOrder(room).slice(0, 1),
  active: remainingOrder(room)[0]!,
});

const byAnswers = ({ correct, timeMs }: Seat) => [correct, -timeMs];

/** Draws a player at random, but nobody three times in a row. */
function spinWheel(room: GameRoom, random: () => number): Uid {
  const players = remainingOrder(room);
  const [last, beforeLast] = room.wheelPicks.slice(-2).reverse();
  const candidates = last === beforeLast ? players.filter((uid) => uid !== last) : players;
  return candidates[Math.floor(random() * candidates.length)] ?? players[0]!;
}

/**
 * The champion stays after a correct answer, unless the challenger was correct and faster. If both are wrong,
 * one of the other players becomes champion at random.
 */
function orderAfterChallenge(room: GameRoom, random: () => number): readonly Uid[] {
  const [champion, challenger, ...others] = remainingOrder(room);
  if (challenger === undefined) return remainingOrder(room);
  const timeOf = (uid: Uid) => {
    const answer = room.answers.get(uid);
    return answer?.isRight ? answer.timeMs : Number.POSITIVE_INFINITY;
  };
  if (timeOf(challenger) < timeOf(champion!)) return [challenger, ...others, champion!];
  if (room.answers.get(champion!)?.isRight) return [champion!, ...others, challenger];
  const waiting = [...others, challenger];
  const next = waiting[Math.floor(random() * waiting.length)]!;
  return [next, ...waiting.filter((uid) => uid !== next), champion!];
}

/** Correct beats wrong. Ties: the higher bet, then the faster answer. If both are wrong: the lower bet. */
function winnerOfBets({ answers, bets }: GameRoom): Uid | undefined {
  const scores = [...answers].map(([uid, { isRight, timeMs }]) => {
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
  players: { min: 2, max: 2 },
  lives: () => 3,
  score: byAnswers,
} satisfies Partial<ModeRules>;

export const modeRules: Readonly<Record<GameMode, ModeRules>> = {
  roulette: {
    ...duel,
    rounds: 6,
    lifeChange: { right: 0, wrong: -1 },
    pickAnswerers(room, random) {
      const active = spinWheel(room, random);
      return { answerers: [active], active, spinner: room.seats[(room.round - 1) % room.seats.length]!.uid };
    },
    afterMistake: "other",
    // Speed does not break ties here.
    score: ({ correct }) => [correct],
  },
  survival: {
    ...duel,
    rounds: 6,
    lives: (rounds) => (rounds <= 5 ? 1 : rounds <= 10 ? 2 : 3),
    lifeChange: { right: 1, wrong: -1 },
    pickAnswerers: everybody,
    isDecided: (room) => remainingSeats(room).some(({ lives }) => lives < 1),
    score: (seat) => [Math.min(seat.lives, 1), ...byAnswers(seat)],
  },
  speed: {
    ...duel,
    rounds: 5,
    // Set when a player buzzes.
    pickAnswerers: () => ({ answerers: [], active: 0 }),
    afterMistake: "buzzer",
  },
  relay: {
    ...duel,
    rounds: 5,
    players: { min: 2, max: 4 },
    lives: () => teamLives,
    lifeChange: { right: 0, wrong: -1 },
    pickAnswerers: inTurn,
    afterMistake: "teammate",
    isDecided: ({ seats }) => seats[0]!.lives < 1,
    // A team wins or loses together.
    score: () => [0],
  },
  blind: {
    ...duel,
    rounds: 5,
    pickAnswerers: everybody,
    winnerOfRound: winnerOfBets,
    score: (seat) => [seat.wins, ...byAnswers(seat)],
  },
  arena: {
    ...duel,
    rounds: 6,
    players: { min: 3, max: 6 },
    pickAnswerers(room) {
      const [champion, challenger] = remainingOrder(room);
      return { answerers: remainingOrder(room).slice(0, 2), active: champion!, spinner: challenger };
    },
    nextOrder: orderAfterChallenge,
  },
  turn_duel: { ...duel, rounds: 6, pickAnswerers: inTurn },
};

/** Sorts the better seat first. */
export function compareSeats(mode: GameMode) {
  return (one: Seat, other: Seat) => {
    const scores = modeRules[mode].score(other);
    const difference = modeRules[mode].score(one).map((value, index) => scores[index]! - value);
    return difference.find((value) => value !== 0) ?? 0;
  };
}
