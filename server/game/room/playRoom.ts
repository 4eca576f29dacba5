import * as v from "valibot";
import {
  blankRoom,
  type GameRoomSnapshot,
  roomAfter,
  stateOf,
} from "../../../src/core/net/contract/GameRoomSnapshot";
import { type GameMessage, type GameMode, gameChannel } from "../../../src/core/net/contract/game";
import { clamp } from "../../../src/core/text/clamp";
import { aiLevels, aiNames } from "./aiPlayers";
import type {
  FromApp,
  FromServer,
  GameRoom,
  Given,
  PhaseName,
  Plan,
  RoomQuestion,
  Said,
  Seat,
  Uid,
} from "./GameRoom";
import { compareSeats, modeRules, playing, winnerOfBets } from "./modeRules";

/** How long everything takes. The phones count in whole seconds, and begin a little later than the server. */
const times = {
  /** For everybody to come and be ready. */
  gather: 15_000,
  /** The phones count down three seconds before the first question. */
  start: 3500,
  /** An answer that was ticked and not sent comes a second after the phone's zero. */
  grace: 2000,
  spin: 7000,
  read: 3000,
  buzz: 5000,
  intercept: 5000,
  /** To hear and read what was right. */
  settle: 5000,
  end: 3000,
  /** Whoever is gone for so long has given up. */
  away: 45_000,
} as const;

export interface Moment {
  readonly now: number;
  readonly random: () => number;
}

export interface Outcome {
  readonly room: GameRoom;
  readonly said: readonly Said[];
}

interface NewRoom {
  readonly id: string;
  readonly mode: GameMode;
  readonly deckId: number;
  readonly answerMs: number;
  readonly betMs: number;
  readonly questions: readonly RoomQuestion[];
  readonly players: readonly Pick<Seat, "uid" | "name" | "ai">[];
}

/** Whoever comes first is no better off. */
export function openRoom({ players, deckId, ...room }: NewRoom, { now, random }: Moment): GameRoom {
  const lives = modeRules[room.mode].lives(room.questions.length);
  const seats = players.map(
    (player): Seat => ({
      ...player,
      hasJoined: player.ai !== undefined,
      isReady: player.ai !== undefined,
      awaySince: undefined,
      isOut: false,
      lives,
      correct: 0,
      timeMs: 0,
      wins: 0,
      mistakes: [],
    }),
  );
  const first = Math.floor(random() * seats.length);
  return {
    ...room,
    seats,
    order: [...seats.slice(first), ...seats.slice(0, first)].map(({ uid }) => uid),
    phase: { name: "waiting", since: now, until: now + times.gather },
    round: 0,
    ...freshQuestion,
    bets: new Map(),
    tried: [],
    isDone: true,
    chosen: [],
    winner: 0,
    snapshot: blankRoom({
      roomId: room.id,
      mode: room.mode,
      deckId,
      totalRounds: room.questions.length,
      players: seats.map(playerOf),
    }),
  };
}

const playerOf = ({ uid, name, lives, isReady }: Seat): GameRoomSnapshot["players"][number] => ({
  uid,
  name,
  avatar: "",
  hp: lives,
  combo: 0,
  isReady,
  hasAnswered: false,
  confidence: 0,
  betLocked: false,
  timeSpentMs: 0,
  correctCount: 0,
});

const freshQuestion = {
  asked: [],
  given: new Map<Uid, Given>(),
  interceptor: undefined,
  plans: [],
} satisfies Partial<GameRoom>;

/** One call from outside. What happens in it is collected here; the room that came in stays as it was. */
class Play {
  readonly said: Said[] = [];

  constructor(
    public room: GameRoom,
    readonly moment: Moment,
  ) {}

  change(change: Partial<GameRoom>) {
    this.room = { ...this.room, ...change };
  }

  changeSeat(uid: Uid, change: (seat: Seat) => Partial<Seat>) {
    this.change({
      seats: this.room.seats.map((seat) => (seat.uid === uid ? { ...seat, ...change(seat) } : seat)),
    });
  }

  enter(name: PhaseName, forMs: number) {
    const { now } = this.moment;
    this.change({ phase: { name, since: now, until: now + forMs }, plans: [] });
  }

  tell(message: FromServer, to?: Uid) {
    this.said.push({ to, message });
    if (to === undefined) this.note(message);
  }

  /** So that whoever comes back sees what the others see. */
  note({ action, data }: FromServer) {
    const heard = { action, data: v.parse(gameChannel.fromServer[action], data) } as GameMessage;
    this.change({ snapshot: roomAfter(this.room.snapshot, heard, this.moment.now)! });
  }

  get outcome(): Outcome {
    return { room: this.room, said: this.said };
  }
}

/** When the room wants to be told the time again. */
export function wakeAt({ phase, plans, seats }: GameRoom): number {
  if (phase.name === "over") return Number.POSITIVE_INFINITY;
  const returns = seats.flatMap(({ awaySince, isOut }) =>
    awaySince === undefined || isOut ? [] : [awaySince + times.away],
  );
  return Math.min(phase.until, ...plans.map(({ at }) => at), ...returns);
}

export function passTime(room: GameRoom, moment: Moment): Outcome {
  const play = new Play(room, moment);
  for (const { uid, awaySince, isOut } of room.seats)
    if (awaySince !== undefined && !isOut && moment.now >= awaySince + times.away) giveUp(play, uid);
  // An act may end the phase, and with it the other plans.
  for (;;) {
    const due = play.room.plans.find(({ at }) => at <= moment.now);
    if (!due) break;
    play.change({ plans: play.room.plans.filter((plan) => plan !== due) });
    act(play, due);
  }
  if (moment.now >= play.room.phase.until) phaseEnds[play.room.phase.name](play);
  return play.outcome;
}

/** Somebody's connection has come, or come back. */
export function join(room: GameRoom, uid: Uid, moment: Moment): Outcome {
  const play = new Play(room, moment);
  play.changeSeat(uid, () => ({ hasJoined: true, awaySince: undefined }));
  play.tell({ action: "room_state", data: stateFor(play.room, uid, moment.now) }, uid);
  return play.outcome;
}

/** The learner has left, or their network has. */
export function lose(room: GameRoom, uid: Uid, hasLeft: boolean, moment: Moment): Outcome {
  const play = new Play(room, moment);
  if (hasLeft) giveUp(play, uid);
  else play.changeSeat(uid, ({ awaySince }) => ({ awaySince: awaySince ?? moment.now }));
  return play.outcome;
}

/** What does not fit the moment is ignored: a phone may be slow, or want more than its share. */
export function hear(room: GameRoom, uid: Uid, message: FromApp, moment: Moment): Outcome {
  const play = new Play(room, moment);
  const { phase, asked, given, round, seats } = room;
  const seat = seats.find((one) => one.uid === uid);
  if (!seat || seat.isOut) return play.outcome;
  switch (message.action) {
    case "ready":
      if (phase.name !== "waiting") break;
      play.changeSeat(uid, () => ({ isReady: true, hasJoined: true }));
      if (play.room.seats.every(({ isReady }) => isReady)) start(play);
      break;
    case "submit_answer":
      if (phase.name === "answering" && asked.includes(uid) && !given.has(uid))
        answer(play, uid, message.data.selectedIndexes);
      break;
    case "wheel_done": {
      const chosen = seats.find((one) => one.uid === asked[0]);
      const mayStop = chosen?.uid === uid || chosen?.ai !== undefined;
      if (phase.name === "spinning" && message.data.roundIndex === round && mayStop) startClock(play);
      break;
    }
    case "place_bet":
      if (phase.name === "betting" && !room.bets.has(uid)) bet(play, uid, message.data.level);
      break;
    case "buzz_in":
      if (phase.name === "buzzing" && !given.has(uid) && moment.now >= phase.until - times.buzz - times.grace)
        buzz(play, uid);
      break;
  }
  return play.outcome;
}

const seconds = (ms: number) => Math.max(0, Math.ceil(ms / 1000));

/** The room for somebody who comes now, with what is left of its times. */
function stateFor(room: GameRoom, uid: Uid, now: number) {
  const { phase, snapshot, mode } = room;
  const left = phase.until - times.grace - now;
  const isOpen = phase.name === "buzzing";
  return stateOf({
    ...snapshot,
    players: snapshot.players.map((player) => ({
      ...player,
      isReady: room.seats.find((seat) => seat.uid === player.uid)?.isReady ?? false,
    })),
    countdown: phase.name === "answering" ? clamp(seconds(left), 1, snapshot.countdown) : snapshot.countdown,
    betCountdown: phase.name === "betting" ? seconds(snapshot.betDeadline - now) : 0,
    buzzLockSec: mode === "speed" && isOpen ? seconds(left - times.buzz) : 0,
    interceptSec: snapshot.isInterceptStage ? clamp(seconds(left), 1, snapshot.interceptSec) : 0,
    winnerUid: phase.name === "over" ? winnerFor(room, uid) : undefined,
  });
}

const phaseEnds: Readonly<Record<PhaseName, (play: Play) => void>> = {
  waiting(play) {
    for (const { uid, isReady } of play.room.seats) if (!isReady) replace(play, uid);
    if (play.room.phase.name !== "over") start(play);
  },
  starting: nextRound,
  betting(play) {
    for (const { uid } of playing(play.room)) if (!play.room.bets.has(uid)) lockBet(play, uid, 1);
    ask(play);
  },
  spinning: startClock,
  buzzing: (play) => settle(play, "no_buzz"),
  answering(play) {
    const missing = play.room.asked.filter((uid) => !play.room.given.has(uid));
    for (const uid of missing) note(play, uid, []);
    judge(play);
  },
  settled: nextRound,
  over: () => {},
};

function start(play: Play) {
  const { mode, questions } = play.room;
  play.tell({ action: "game.start", data: { total_rounds: questions.length, mode } });
  play.enter("starting", times.start);
}

function nextRound(play: Play) {
  const { mode, round, questions, isDone } = play.room;
  if (isDecided(play.room) || (isDone && round >= questions.length)) return finish(play);
  if (isDone) play.change({ round: round + 1, tried: [], bets: new Map() });
  if (mode !== "blind") return ask(play);
  const { now, random } = play.moment;
  const { betMs } = play.room;
  play.tell({
    action: "round.bet_start",
    data: {
      round_index: play.room.round,
      bet_sec: seconds(betMs),
      bet_deadline: now + betMs,
      total_rounds: questions.length,
    },
  });
  play.enter("betting", betMs + times.grace / 2);
  plan(play, "bet", () => now + 800 + random() * (betMs - 1500));
}

function ask(play: Play) {
  const { mode, round, questions, chosen, answerMs } = play.room;
  const { asked, active, spinner } = modeRules[mode].ask(play.room, play.moment.random);
  const { id, stem, options, correct } = questions[round - 1]!;
  play.change({ ...freshQuestion, asked, chosen: [...chosen, active] });
  play.tell({
    action: "round.question",
    data: {
      round_index: round,
      total_rounds: questions.length,
      countdown_sec: seconds(answerMs),
      card_id: id,
      quiz_type: correct.length > 1 ? "multiple" : "single",
      stem,
      options: [...options],
      active_player: active,
      spinner: spinner ?? 0,
      buzz_lock_sec: mode === "speed" ? seconds(times.read) : 0,
    },
  });
  if (mode === "roulette") play.enter("spinning", times.spin);
  else if (mode === "speed") openBuzzer(play, times.read);
  else startClock(play);
}

function startClock(play: Play, forMs: number = play.room.answerMs) {
  play.enter("answering", forMs + times.grace);
  const { now, random } = play.moment;
  plan(play, "answer", ({ ai }) => {
    const [least, most] = aiLevels[ai!].thinksMs;
    return now + Math.min(least + random() * (most - least), forMs - 500);
  });
}

function openBuzzer(play: Play, readMs: number) {
  play.enter("buzzing", readMs + times.buzz + times.grace);
  const { now, random } = play.moment;
  plan(play, "buzz", ({ ai }) => {
    // Who does not know the answer is in no hurry, and sometimes lets it be.
    const hurry = random() < aiLevels[ai!].knows ? 0.5 : 1.3;
    return now + readMs + 700 + random() * hurry * times.buzz;
  });
}

/** For those of the server's own players whom it concerns. */
function plan(play: Play, act: Plan["act"], at: (seat: Seat) => number) {
  const { asked, given } = play.room;
  const plans = playing(play.room)
    .filter(({ uid, ai }) => ai && !given.has(uid) && (act !== "answer" || asked.includes(uid)))
    .map((seat) => ({ act, uid: seat.uid, at: at(seat) }));
  play.change({ plans });
}

function act(play: Play, { act, uid }: Plan) {
  const { random } = play.moment;
  if (act === "bet") return bet(play, uid, 1 + Math.floor(random() * 3));
  if (act === "buzz") return buzz(play, uid);
  const { ai } = play.room.seats.find((seat) => seat.uid === uid)!;
  const { correct, options } = questionOf(play.room);
  const wrong = options.map((_, index) => index).filter((index) => !correct.includes(index));
  const guess = wrong[Math.floor(random() * wrong.length)] ?? correct[0]!;
  const isKnown = random() < aiLevels[ai!].knows;
  answer(play, uid, isKnown ? correct : [guess, ...correct.slice(1)]);
}

const questionOf = ({ questions, round }: GameRoom) => questions[round - 1]!;

function bet(play: Play, uid: Uid, level: number) {
  lockBet(play, uid, level);
  if (playing(play.room).every((seat) => play.room.bets.has(seat.uid))) ask(play);
}

function lockBet(play: Play, uid: Uid, level: number) {
  play.change({ bets: new Map(play.room.bets).set(uid, level) });
  play.tell({ action: "blind.bet_locked", data: { uid, level } });
}

function buzz(play: Play, uid: Uid) {
  play.change({ asked: [uid] });
  play.tell({ action: "speed.buzzed", data: { active_player: uid } });
  startClock(play);
}

function answer(play: Play, uid: Uid, indexes: readonly number[]) {
  note(play, uid, indexes);
  if (indexes.length > 0) play.tell({ action: "player.answered", data: { uid } });
  if (play.room.asked.every((one) => play.room.given.has(one))) judge(play);
}

function note(play: Play, uid: Uid, indexes: readonly number[]) {
  const { given, phase, answerMs } = play.room;
  const { correct } = questionOf(play.room);
  const chosen = new Set(indexes);
  const isAnswered = chosen.size > 0;
  const timeMs = isAnswered ? Math.min(play.moment.now - phase.since, answerMs) : answerMs;
  const isRight = chosen.size === correct.length && correct.every((index) => chosen.has(index));
  play.change({ given: new Map(given).set(uid, { indexes: [...chosen], isAnswered, isRight, timeMs }) });
}

/** Everybody who was asked has answered, or had the time to. */
function judge(play: Play) {
  const { mode, asked, given, interceptor } = play.room;
  const [first] = asked;
  const isRight = first !== undefined && given.get(first)!.isRight;
  const others = playing(play.room).filter(({ uid }) => !given.has(uid));
  if (mode === "roulette" && !isRight && interceptor === undefined && others[0])
    return intercept(play, others[0].uid, given.get(first!)!.isAnswered ? "wrong_answer" : "timeout");
  if (mode !== "speed" || isRight) return settle(play);
  play.tell({ action: "speed.reopen", data: { failed_uid: first, all_failed: others.length === 0 } });
  if (others.length === 0) return settle(play, "all_buzz_failed");
  play.change({ asked: [] });
  openBuzzer(play, 0);
}

function intercept(play: Play, uid: Uid, reason: string) {
  play.change({ asked: [uid], interceptor: uid });
  play.tell({
    action: "round.intercept",
    data: { intercept_player: uid, duration_sec: seconds(times.intercept), reason },
  });
  startClock(play, times.intercept);
}

function settle(play: Play, voidReason = "") {
  const { mode, given, bets, interceptor, tried, round, questions } = play.room;
  const question = questionOf(play.room);
  const { life } = modeRules[mode];
  const winner = mode === "blind" ? winnerOfBets(play.room) : undefined;
  for (const [uid, answered] of given) {
    play.changeSeat(uid, (seat) => ({
      correct: seat.correct + (answered.isRight ? 1 : 0),
      timeMs: seat.timeMs + answered.timeMs,
      wins: seat.wins + (uid === winner ? 1 : 0),
      mistakes: answered.isRight ? seat.mistakes : [...seat.mistakes, { question, given: answered }],
    }));
    const change = life ? (answered.isRight ? life.right : life.wrong) : 0;
    for (const seat of play.room.seats)
      if (life?.isShared || seat.uid === uid)
        play.changeSeat(seat.uid, ({ lives }) => ({ lives: Math.max(0, lives + change) }));
  }

  // A teammate is about to try the same question, and must not be told.
  const haveTried = [...tried, ...given.keys()];
  const isDone =
    mode !== "relay" ||
    [...given.values()].some(({ isRight }) => isRight) ||
    playing(play.room).every(({ uid }) => haveTried.includes(uid)) ||
    isDecided(play.room);
  play.tell({
    action: "round.result",
    data: {
      correct_indexes: isDone ? [...question.correct] : [],
      explanation: isDone ? question.explanation : "",
      note_guid: isDone ? question.guid : "",
      card_ord: question.ord,
      intercept_player: interceptor ?? 0,
      void_reason: voidReason,
      results: [...given].map(([uid, { isAnswered, isRight, indexes, timeMs }]) => {
        const seat = play.room.seats.find((one) => one.uid === uid)!;
        return {
          uid,
          is_correct: isRight,
          correct_count: seat.correct,
          hp_left: seat.lives,
          answer_indexes: isDone ? [...indexes] : [],
          confidence: bets.get(uid) ?? 0,
          time_spent_ms: timeMs,
          answered: isAnswered,
        };
      }),
    },
  });
  const rotated = [...play.room.order.slice(1), play.room.order[0]!];
  const order = modeRules[mode].nextOrder?.(play.room, play.moment.random) ?? rotated;
  play.change({ isDone, tried: isDone ? [] : haveTried, order });
  const isLast = isDecided(play.room) || (isDone && round >= questions.length);
  play.enter("settled", isLast ? times.end : times.settle);
}

/** A duel needs two, an arena a challenger; a team goes on with whoever is left. */
function isDecided(room: GameRoom): boolean {
  const left = playing(room);
  if (!left.some(({ ai }) => !ai)) return true;
  return left.length < (room.mode === "relay" ? 1 : 2) || (modeRules[room.mode].isDecided?.(room) ?? false);
}

function finish(play: Play) {
  const [best, next] = playing(play.room).sort(compareSeats(play.room.mode));
  const isDraw = !best || (next && compareSeats(play.room.mode)(best, next) === 0);
  play.change({ winner: isDraw ? 0 : best.uid, plans: [] });
  play.enter("over", Number.POSITIVE_INFINITY);
  const over = (uid: Uid): FromServer => ({ action: "game.over", data: { winner_uid: uid } });
  if (play.room.mode !== "relay") return play.tell(over(play.room.winner));
  for (const { uid } of play.room.seats) play.tell(over(winnerFor(play.room, uid)), uid);
  play.note(over(0));
}

/** Names nobody who plays: a team that fails has lost against the deck. */
export const theDeck = 999_000;

/** Whom the learner is told as the winner. All of a team win, or none does. */
export function winnerFor({ mode, winner, seats }: GameRoom, uid: Uid): Uid {
  if (mode !== "relay") return winner;
  const seat = seats.find((one) => one.uid === uid);
  return seat && seat.lives > 0 && !seat.isOut ? uid : theDeck;
}

function giveUp(play: Play, uid: Uid) {
  const { phase, asked, given } = play.room;
  if (phase.name === "over") return;
  if (phase.name === "waiting" || phase.name === "starting") return replace(play, uid);
  play.changeSeat(uid, () => ({ isOut: true }));
  if (isDecided(play.room)) return finish(play);
  if (phase.name === "answering" && asked.includes(uid) && !given.has(uid)) answer(play, uid, []);
}

/** One of the server's own players takes the seat, so that the others have somebody to play with. */
function replace(play: Play, uid: Uid) {
  const { seats, order, phase } = play.room;
  const taken = seats.filter(({ ai }) => ai).map((seat) => seat.uid);
  const free = aiNames.map((_, index) => aiUid(index)).filter((one) => !taken.includes(one));
  const substitute = free[0] ?? aiUid(seats.length);
  const name = aiNames[substitute - aiUid(0)] ?? "AI";
  play.changeSeat(uid, () => ({
    uid: substitute,
    name,
    ai: "medium",
    hasJoined: true,
    isReady: true,
    awaySince: undefined,
  }));
  play.change({ order: order.map((one) => (one === uid ? substitute : one)) });
  if (play.room.seats.every(({ ai }) => ai)) return play.enter("over", Number.POSITIVE_INFINITY);
  const players = play.room.seats.map(playerOf);
  play.change({ snapshot: { ...play.room.snapshot, players } });
  for (const seat of play.room.seats) {
    if (!seat.ai && seat.hasJoined)
      play.tell({ action: "room_state", data: stateFor(play.room, seat.uid, play.moment.now) }, seat.uid);
  }
  if (phase.name === "waiting" && play.room.seats.every(({ isReady }) => isReady)) start(play);
}

export const aiUid = (index: number): Uid => theDeck + 1 + index;
