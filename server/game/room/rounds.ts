import { sharedModeRules } from "../../../src/core/net/contract/gameModes";
import { aiLevels, aiNames, aiUid } from "./aiPlayers";
import type { FromServer, GameRoom, Given, PhaseName, Plan, Seat, Uid } from "./GameRoom";
import { compareSeats, modeRules, playing } from "./modeRules";
import type { RoomUpdate } from "./RoomUpdate";
import { playerOf, stateFor, winnerFor } from "./roomView";
import { seconds, times } from "./times";

export const freshQuestion = {
  asked: [],
  given: new Map<Uid, Given>(),
  interceptor: undefined,
  plans: [],
} satisfies Partial<GameRoom>;

/** Called when the time of a phase is up. */
export const phaseEnds: Readonly<Record<PhaseName, (update: RoomUpdate) => void>> = {
  waiting(update) {
    // AI players are ready at once, so the last replacement starts the match.
    for (const { uid, isReady } of update.room.seats) if (!isReady) replaceWithAi(update, uid);
  },
  starting: nextRound,
  betting(update) {
    for (const { uid } of playing(update.room)) if (!update.room.bets.has(uid)) lockBet(update, uid, 1);
    ask(update);
  },
  spinning: startClock,
  buzzing: (update) => settle(update, "no_buzz"),
  answering(update) {
    const missing = update.room.asked.filter((uid) => !update.room.given.has(uid));
    for (const uid of missing) note(update, uid, []);
    judge(update);
  },
  settled: nextRound,
  over: () => {},
};

export function start(update: RoomUpdate) {
  const { mode, questions } = update.room;
  update.send({ action: "game.start", data: { total_rounds: questions.length, mode } });
  update.enter("starting", times.start);
}

function nextRound(update: RoomUpdate) {
  const { mode, round, questions, isDone } = update.room;
  if (isPlayed(update.room)) return finish(update);
  if (isDone) update.change({ round: round + 1, tried: [], bets: new Map() });
  if (sharedModeRules[mode].opensWith !== "bet") return ask(update);
  const { now, random } = update.moment;
  update.send({
    action: "round.bet_start",
    data: {
      round_index: update.room.round,
      bet_sec: seconds(times.bet),
      bet_deadline: now + times.bet,
      total_rounds: questions.length,
    },
  });
  update.enter("betting", times.bet + times.grace / 2);
  plan(update, "bet", () => now + 800 + random() * (times.bet - 1500));
}

function ask(update: RoomUpdate) {
  const { mode, round, questions, chosen } = update.room;
  const { opensWith } = sharedModeRules[mode];
  const { asked, active, spinner } = modeRules[mode].ask(update.room, update.moment.random);
  const { id, stem, options, correct } = questions[round - 1]!;
  update.change({ ...freshQuestion, asked, chosen: [...chosen, active] });
  for (const [uid, level] of update.room.bets)
    update.send({ action: "blind.bet_locked", data: { uid, level } });
  update.send({
    action: "round.question",
    data: {
      round_index: round,
      total_rounds: questions.length,
      countdown_sec: seconds(times.answer),
      card_id: id,
      quiz_type: correct.length > 1 ? "multiple" : "single",
      stem,
      options: [...options],
      active_player: active,
      spinner: spinner ?? 0,
      buzz_lock_sec: opensWith === "buzzer" ? seconds(times.read) : 0,
    },
  });
  if (opensWith === "wheel") update.enter("spinning", times.spin);
  else if (opensWith === "buzzer") openBuzzer(update, times.read);
  else startClock(update);
}

export function startClock(update: RoomUpdate, forMs: number = times.answer) {
  update.enter("answering", forMs + times.grace);
  const { now, random } = update.moment;
  plan(update, "answer", ({ ai }) => {
    const [min, max] = aiLevels[ai!].thinksMs;
    return now + Math.min(min + random() * (max - min), forMs - 500);
  });
}

function openBuzzer(update: RoomUpdate, readMs: number) {
  update.enter("buzzing", readMs + times.buzz + times.grace);
  const { now, random } = update.moment;
  plan(update, "buzz", ({ ai }) => {
    // An AI player that does not know the answer buzzes later, or not in time.
    const hurry = random() < aiLevels[ai!].knows ? 0.5 : 1.3;
    return now + readMs + 700 + random() * hurry * times.buzz;
  });
}

/** Schedules an action for each AI player that it applies to. */
function plan(update: RoomUpdate, act: Plan["act"], at: (seat: Seat) => number) {
  const { asked, given } = update.room;
  const plans = playing(update.room)
    .filter(({ uid, ai }) => ai && !given.has(uid) && (act !== "answer" || asked.includes(uid)))
    .map((seat) => ({ act, uid: seat.uid, at: at(seat) }));
  update.change({ plans });
}

export function act(update: RoomUpdate, { act, uid }: Plan) {
  const { random } = update.moment;
  if (act === "bet") return bet(update, uid, 1 + Math.floor(random() * 3));
  if (act === "buzz") return buzz(update, uid);
  const { ai } = update.room.seats.find((seat) => seat.uid === uid)!;
  const { correct, options } = questionOf(update.room);
  const wrong = options.map((_, index) => index).filter((index) => !correct.includes(index));
  const guess = wrong[Math.floor(random() * wrong.length)] ?? correct[0]!;
  const isKnown = random() < aiLevels[ai!].knows;
  answer(update, uid, isKnown ? correct : [guess, ...correct.slice(1)]);
}

const questionOf = ({ questions, round }: GameRoom) => questions[round - 1]!;

export function bet(update: RoomUpdate, uid: Uid, level: number) {
  lockBet(update, uid, level);
  if (playing(update.room).every((seat) => update.room.bets.has(seat.uid))) ask(update);
}

function lockBet(update: RoomUpdate, uid: Uid, level: number) {
  update.change({ bets: new Map(update.room.bets).set(uid, level) });
  // The others learn the bet only when the betting is over.
  update.send({ action: "blind.bet_locked", data: { uid, level: 0 } });
  update.send({ action: "blind.bet_locked", data: { uid, level } }, uid);
}

export function buzz(update: RoomUpdate, uid: Uid) {
  update.change({ asked: [uid] });
  update.send({ action: "speed.buzzed", data: { active_player: uid } });
  startClock(update);
}

export function answer(update: RoomUpdate, uid: Uid, indexes: readonly number[]) {
  note(update, uid, indexes);
  if (indexes.length > 0) update.send({ action: "player.answered", data: { uid } });
  if (update.room.asked.every((one) => update.room.given.has(one))) judge(update);
}

function note(update: RoomUpdate, uid: Uid, indexes: readonly number[]) {
  const { given, phase } = update.room;
  const { correct } = questionOf(update.room);
  const chosen = new Set(indexes);
  const isAnswered = chosen.size > 0;
  const timeMs = isAnswered ? Math.min(update.moment.now - phase.since, times.answer) : times.answer;
  const isRight = chosen.size === correct.length && correct.every((index) => chosen.has(index));
  update.change({ given: new Map(given).set(uid, { indexes: [...chosen], isAnswered, isRight, timeMs }) });
}

/** Called when all answers are in, or the time is up. */
function judge(update: RoomUpdate) {
  const { mode, asked, given, interceptor } = update.room;
  const [first] = asked;
  const isRight = first !== undefined && given.get(first)!.isRight;
  const others = playing(update.room).filter(({ uid }) => !given.has(uid));
  const { afterMistake } = modeRules[mode];
  if (afterMistake === "other" && !isRight && interceptor === undefined && others[0])
    return intercept(update, others[0].uid, given.get(first!)!.isAnswered ? "wrong_answer" : "timeout");
  if (afterMistake !== "buzzer" || isRight) return settle(update);
  update.send({ action: "speed.reopen", data: { failed_uid: first, all_failed: others.length === 0 } });
  if (others.length === 0) return settle(update, "all_buzz_failed");
  update.change({ asked: [] });
  openBuzzer(update, 0);
}

function intercept(update: RoomUpdate, uid: Uid, reason: string) {
  update.change({ asked: [uid], interceptor: uid });
  update.send({
    action: "round.intercept",
    data: { intercept_player: uid, duration_sec: seconds(times.intercept), reason },
  });
  startClock(update, times.intercept);
}

function settle(update: RoomUpdate, voidReason = "") {
  const { mode, given, bets, interceptor, tried } = update.room;
  const question = questionOf(update.room);
  const { life, winnerOfRound, afterMistake, nextOrder } = modeRules[mode];
  const winner = winnerOfRound?.(update.room);
  for (const [uid, answered] of given) {
    update.changeSeat(uid, (seat) => ({
      correct: seat.correct + (answered.isRight ? 1 : 0),
      timeMs: seat.timeMs + (answered.isRight ? answered.timeMs : 0),
      wins: seat.wins + (uid === winner ? 1 : 0),
      mistakes: answered.isRight ? seat.mistakes : [...seat.mistakes, { question, given: answered }],
    }));
    const change = life ? (answered.isRight ? life.right : life.wrong) : 0;
    for (const seat of update.room.seats)
      if (sharedModeRules[mode].isTeam || seat.uid === uid)
        update.changeSeat(seat.uid, ({ lives }) => ({ lives: Math.max(0, lives + change) }));
  }

  // A teammate may try the question next, and must not see the solution.
  const haveTried = [...tried, ...given.keys()];
  const isDone =
    afterMistake !== "teammate" ||
    [...given.values()].some(({ isRight }) => isRight) ||
    playing(update.room).every(({ uid }) => haveTried.includes(uid)) ||
    isDecided(update.room);
  update.send({
    action: "round.result",
    data: {
      correct_indexes: isDone ? [...question.correct] : [],
      explanation: isDone ? question.explanation : "",
      note_guid: isDone ? question.guid : "",
      card_ord: question.ord,
      winner_uid: winner ?? 0,
      intercept_player: interceptor ?? 0,
      void_reason: voidReason,
      results: [...given].map(([uid, { isAnswered, isRight, indexes, timeMs }]) => {
        const seat = update.room.seats.find((one) => one.uid === uid)!;
        return {
          uid,
          is_correct: isRight,
          correct_count: seat.correct,
          asked_count: seat.correct + seat.mistakes.length,
          wins: seat.wins,
          hp_left: seat.lives,
          answer_indexes: isDone ? [...indexes] : [],
          confidence: bets.get(uid) ?? 0,
          time_spent_ms: timeMs,
          answered: isAnswered,
        };
      }),
    },
  });
  const rotated = [...update.room.order.slice(1), update.room.order[0]!];
  const order = nextOrder?.(update.room, update.moment.random) ?? rotated;
  update.change({ isDone, tried: isDone ? [] : haveTried, order });
  update.enter("settled", isPlayed(update.room) ? times.end : times.settle);
}

const isPlayed = (room: GameRoom) => isDecided(room) || (room.isDone && room.round >= room.questions.length);

/** Whether the match is over before its last question. Duels and arenas need two players, a team only one. */
function isDecided(room: GameRoom): boolean {
  const left = playing(room);
  if (!left.some(({ ai }) => !ai)) return true;
  const needed = sharedModeRules[room.mode].isTeam ? 1 : 2;
  return left.length < needed || (modeRules[room.mode].isDecided?.(room) ?? false);
}

function finish(update: RoomUpdate) {
  const [best, next] = playing(update.room).sort(compareSeats(update.room.mode));
  const isDraw = !best || (next && compareSeats(update.room.mode)(best, next) === 0);
  update.change({ winner: isDraw ? 0 : best.uid, plans: [] });
  update.enter("over", Number.POSITIVE_INFINITY);
  const over = (uid: Uid): FromServer => ({ action: "game.over", data: { winner_uid: uid } });
  if (!sharedModeRules[update.room.mode].isTeam) return update.send(over(update.room.winner));
  for (const { uid } of update.room.seats) update.send(over(winnerFor(update.room, uid)), uid);
  update.note(over(0));
}

export function giveUp(update: RoomUpdate, uid: Uid) {
  const { phase, asked, given, round, questions, isDone } = update.room;
  if (phase.name === "over") return;
  if (phase.name === "waiting" || phase.name === "starting") return replaceWithAi(update, uid);
  const isSettled = phase.name === "settled";
  // The match was played to its end, so leaving now is no forfeit.
  if (isSettled && isPlayed(update.room)) return finish(update);
  update.changeSeat(uid, () => ({ isOut: true }));
  update.send({ action: "player.left", data: { uid } });
  if (isDecided(update.room)) {
    update.change({ unplayed: questions.length - (isSettled && isDone ? round : round - 1) });
    return finish(update);
  }
  if (phase.name === "answering" && asked.includes(uid) && !given.has(uid)) answer(update, uid, []);
}

/** An AI player takes the seat, so that the others can play. */
function replaceWithAi(update: RoomUpdate, uid: Uid) {
  const { seats, order, phase } = update.room;
  const taken = seats.filter(({ ai }) => ai).map((seat) => seat.uid);
  const free = aiNames.map((_, index) => aiUid(index)).filter((one) => !taken.includes(one));
  const substitute = free[0] ?? aiUid(seats.length);
  const name = aiNames[substitute - aiUid(0)] ?? "AI";
  update.changeSeat(uid, () => ({
    uid: substitute,
    name,
    ai: "medium",
    hasJoined: true,
    isReady: true,
    awaySince: undefined,
  }));
  update.change({ order: order.map((one) => (one === uid ? substitute : one)) });
  if (update.room.seats.every(({ ai }) => ai)) return update.enter("over", Number.POSITIVE_INFINITY);
  const players = update.room.seats.map(playerOf);
  update.change({ snapshot: { ...update.room.snapshot, players } });
  for (const seat of update.room.seats) {
    if (!seat.ai && seat.hasJoined)
      update.send(
        { action: "room_state", data: stateFor(update.room, seat.uid, update.moment.now) },
        seat.uid,
      );
  }
  if (phase.name === "waiting" && update.room.seats.every(({ isReady }) => isReady)) start(update);
}
