import { sharedModeRules } from "../../../src/core/net/contract/gameModes";
import { aiLevels, aiNames, aiUid } from "./aiPlayers";
import type { FromServer, GameRoom, Given, PhaseName, Plan, Seat, Uid } from "./GameRoom";
import { compareSeats, modeRules, playing } from "./modeRules";
import type { Play } from "./RoomUpdate";
import { playerOf, stateFor, winnerFor } from "./roomView";
import { seconds, times } from "./times";

export const freshQuestion = {
  asked: [],
  given: new Map<Uid, Given>(),
  interceptor: undefined,
  plans: [],
} satisfies Partial<GameRoom>;

/** Called when the time of a phase is up. */
export const phaseEnds: Readonly<Record<PhaseName, (play: Play) => void>> = {
  waiting(play) {
    // AI players are ready at once, so the last replacement starts the match.
    for (const { uid, isReady } of play.room.seats) if (!isReady) letAiStepIn(play, uid);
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

export function start(play: Play) {
  const { mode, questions } = play.room;
  play.tell({ action: "game.start", data: { total_rounds: questions.length, mode } });
  play.enter("starting", times.start);
}

function nextRound(play: Play) {
  const { mode, round, questions, isDone } = play.room;
  if (isPlayed(play.room)) return finish(play);
  if (isDone) play.change({ round: round + 1, tried: [], bets: new Map() });
  if (sharedModeRules[mode].opensWith !== "bet") return ask(play);
  const { now, random } = play.moment;
  play.tell({
    action: "round.bet_start",
    data: {
      round_index: play.room.round,
      bet_sec: seconds(times.bet),
      bet_deadline: now + times.bet,
      total_rounds: questions.length,
    },
  });
  play.enter("betting", times.bet + times.grace / 2);
  plan(play, "bet", () => now + 800 + random() * (times.bet - 1500));
}

function ask(play: Play) {
  const { mode, round, questions, chosen } = play.room;
  const { opensWith } = sharedModeRules[mode];
  const { asked, active, spinner } = modeRules[mode].ask(play.room, play.moment.random);
  const { id, stem, options, correct } = questions[round - 1]!;
  play.change({ ...freshQuestion, asked, chosen: [...chosen, active] });
  for (const [uid, level] of play.room.bets) play.tell({ action: "blind.bet_locked", data: { uid, level } });
  play.tell({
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
  if (opensWith === "wheel") play.enter("spinning", times.spin);
  else if (opensWith === "buzzer") openBuzzer(play, times.read);
  else startClock(play);
}

export function startClock(play: Play, forMs: number = times.answer) {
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
    // An AI player that does not know the answer buzzes later, or not in time.
    const hurry = random() < aiLevels[ai!].knows ? 0.5 : 1.3;
    return now + readMs + 700 + random() * hurry * times.buzz;
  });
}

/** Schedules an action for each AI player that it applies to. */
function plan(play: Play, act: Plan["act"], at: (seat: Seat) => number) {
  const { asked, given } = play.room;
  const plans = playing(play.room)
    .filter(({ uid, ai }) => ai && !given.has(uid) && (act !== "answer" || asked.includes(uid)))
    .map((seat) => ({ act, uid: seat.uid, at: at(seat) }));
  play.change({ plans });
}

export function act(play: Play, { act, uid }: Plan) {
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

export function bet(play: Play, uid: Uid, level: number) {
  lockBet(play, uid, level);
  if (playing(play.room).every((seat) => play.room.bets.has(seat.uid))) ask(play);
}

function lockBet(play: Play, uid: Uid, level: number) {
  play.change({ bets: new Map(play.room.bets).set(uid, level) });
  // The others learn the bet only when the betting is over.
  play.tell({ action: "blind.bet_locked", data: { uid, level: 0 } });
  play.tell({ action: "blind.bet_locked", data: { uid, level } }, uid);
}

export function buzz(play: Play, uid: Uid) {
  play.change({ asked: [uid] });
  play.tell({ action: "speed.buzzed", data: { active_player: uid } });
  startClock(play);
}

export function answer(play: Play, uid: Uid, indexes: readonly number[]) {
  note(play, uid, indexes);
  if (indexes.length > 0) play.tell({ action: "player.answered", data: { uid } });
  if (play.room.asked.every((one) => play.room.given.has(one))) judge(play);
}

function note(play: Play, uid: Uid, indexes: readonly number[]) {
  const { given, phase } = play.room;
  const { correct } = questionOf(play.room);
  const chosen = new Set(indexes);
  const isAnswered = chosen.size > 0;
  const timeMs = isAnswered ? Math.min(play.moment.now - phase.since, times.answer) : times.answer;
  const isRight = chosen.size === correct.length && correct.every((index) => chosen.has(index));
  play.change({ given: new Map(given).set(uid, { indexes: [...chosen], isAnswered, isRight, timeMs }) });
}

/** Called when all answers are in, or the time is up. */
function judge(play: Play) {
  const { mode, asked, given, interceptor } = play.room;
  const [first] = asked;
  const isRight = first !== undefined && given.get(first)!.isRight;
  const others = playing(play.room).filter(({ uid }) => !given.has(uid));
  const { afterMistake } = modeRules[mode];
  if (afterMistake === "other" && !isRight && interceptor === undefined && others[0])
    return intercept(play, others[0].uid, given.get(first!)!.isAnswered ? "wrong_answer" : "timeout");
  if (afterMistake !== "buzzer" || isRight) return settle(play);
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
  const { mode, given, bets, interceptor, tried } = play.room;
  const question = questionOf(play.room);
  const { life, winnerOfRound, afterMistake, nextOrder } = modeRules[mode];
  const winner = winnerOfRound?.(play.room);
  for (const [uid, answered] of given) {
    play.changeSeat(uid, (seat) => ({
      correct: seat.correct + (answered.isRight ? 1 : 0),
      timeMs: seat.timeMs + (answered.isRight ? answered.timeMs : 0),
      wins: seat.wins + (uid === winner ? 1 : 0),
      mistakes: answered.isRight ? seat.mistakes : [...seat.mistakes, { question, given: answered }],
    }));
    const change = life ? (answered.isRight ? life.right : life.wrong) : 0;
    for (const seat of play.room.seats)
      if (sharedModeRules[mode].isTeam || seat.uid === uid)
        play.changeSeat(seat.uid, ({ lives }) => ({ lives: Math.max(0, lives + change) }));
  }

  // A teammate may try the question next, and must not see the solution.
  const haveTried = [...tried, ...given.keys()];
  const isDone =
    afterMistake !== "teammate" ||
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
      winner_uid: winner ?? 0,
      intercept_player: interceptor ?? 0,
      void_reason: voidReason,
      results: [...given].map(([uid, { isAnswered, isRight, indexes, timeMs }]) => {
        const seat = play.room.seats.find((one) => one.uid === uid)!;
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
  const rotated = [...play.room.order.slice(1), play.room.order[0]!];
  const order = nextOrder?.(play.room, play.moment.random) ?? rotated;
  play.change({ isDone, tried: isDone ? [] : haveTried, order });
  play.enter("settled", isPlayed(play.room) ? times.end : times.settle);
}

const isPlayed = (room: GameRoom) => isDecided(room) || (room.isDone && room.round >= room.questions.length);

/** Whether the match is over before its last question. Duels and arenas need two players, a team only one. */
function isDecided(room: GameRoom): boolean {
  const left = playing(room);
  if (!left.some(({ ai }) => !ai)) return true;
  const needed = sharedModeRules[room.mode].isTeam ? 1 : 2;
  return left.length < needed || (modeRules[room.mode].isDecided?.(room) ?? false);
}

function finish(play: Play) {
  const [best, next] = playing(play.room).sort(compareSeats(play.room.mode));
  const isDraw = !best || (next && compareSeats(play.room.mode)(best, next) === 0);
  play.change({ winner: isDraw ? 0 : best.uid, plans: [] });
  play.enter("over", Number.POSITIVE_INFINITY);
  const over = (uid: Uid): FromServer => ({ action: "game.over", data: { winner_uid: uid } });
  if (!sharedModeRules[play.room.mode].isTeam) return play.tell(over(play.room.winner));
  for (const { uid } of play.room.seats) play.tell(over(winnerFor(play.room, uid)), uid);
  play.note(over(0));
}

export function giveUp(play: Play, uid: Uid) {
  const { phase, asked, given, round, questions, isDone } = play.room;
  if (phase.name === "over") return;
  if (phase.name === "waiting" || phase.name === "starting") return letAiStepIn(play, uid);
  const isSettled = phase.name === "settled";
  // The match was played to its end, so leaving now is no forfeit.
  if (isSettled && isPlayed(play.room)) return finish(play);
  play.changeSeat(uid, () => ({ isOut: true }));
  play.tell({ action: "player.left", data: { uid } });
  if (isDecided(play.room)) {
    play.change({ unplayed: questions.length - (isSettled && isDone ? round : round - 1) });
    return finish(play);
  }
  if (phase.name === "answering" && asked.includes(uid) && !given.has(uid)) answer(play, uid, []);
}

/** An AI player takes the seat, so that the others can play. */
function letAiStepIn(play: Play, uid: Uid) {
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
