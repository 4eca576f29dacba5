import { sharedModeRules } from "../../../src/core/net/contract/gameModes";
import { aiLevels, aiNames, aiUid } from "./aiPlayers";
import type { FromServer, GameRoom, PhaseName, Plan, PlayerAnswer, Seat, Uid } from "./GameRoom";
import { compareSeats, modeRules, remainingSeats } from "./modeRules";
import type { RoomUpdate } from "./RoomUpdate";
import { playerOf, stateFor, winnerFor } from "./roomView";
import { seconds, times } from "./times";

export const freshQuestion = {
  answerers: [],
  answers: new Map<Uid, PlayerAnswer>(),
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
    for (const { uid } of remainingSeats(update.room))
      if (!update.room.bets.has(uid)) lockBet(update, uid, 1);
    askQuestion(update);
  },
  spinning: startClock,
  buzzing: (update) => settleRound(update, "no_buzz"),
  answering(update) {
    const missing = update.room.answerers.filter((uid) => !update.room.answers.has(uid));
    for (const uid of missing) recordAnswer(update, uid, []);
    judgeAnswers(update);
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
  const { mode, round, questions, isQuestionDone } = update.room;
  if (isPlayed(update.room)) return finish(update);
  update.change(freshQuestion);
  if (isQuestionDone) update.change({ round: round + 1, triedBy: [], bets: new Map() });
  if (sharedModeRules[mode].opensWith !== "bet") return askQuestion(update);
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
  scheduleAi(update, "bet", () => now + 800 + random() * (times.bet - 1500));
}

function askQuestion(update: RoomUpdate) {
  const { mode, round, questions, wheelPicks } = update.room;
  const { opensWith } = sharedModeRules[mode];
  const { answerers, active, spinner } = modeRules[mode].pickAnswerers(update.room, update.moment.random);
  const { id, stem, options, correct } = questions[round - 1]!;
  update.change({ answerers, wheelPicks: [...wheelPicks, active] });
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
  scheduleAi(update, "answer", ({ ai }) => {
    const [min, max] = aiLevels[ai!].answerMs;
    return now + Math.min(min + random() * (max - min), forMs - 500);
  });
}

function openBuzzer(update: RoomUpdate, readMs: number) {
  update.enter("buzzing", readMs + times.buzz + times.grace);
  const { now, random } = update.moment;
  scheduleAi(update, "buzz", ({ ai }) => {
    // An AI player that does not know the answer buzzes later, or not in time.
    const delayShare = random() < aiLevels[ai!].accuracy ? 0.5 : 1.3;
    return now + readMs + 700 + random() * delayShare * times.buzz;
  });
}

/** Schedules an action for each AI player that it applies to. */
function scheduleAi(update: RoomUpdate, action: Plan["action"], at: (seat: Seat) => number) {
  const { answerers, answers } = update.room;
  const plans = remainingSeats(update.room)
    .filter(({ uid, ai }) => ai && !answers.has(uid) && (action !== "answer" || answerers.includes(uid)))
    .map((seat) => ({ action, uid: seat.uid, at: at(seat) }));
  update.change({ plans });
}

export function performPlan(update: RoomUpdate, { action, uid }: Plan) {
  const { random } = update.moment;
  if (action === "bet") return placeBet(update, uid, 1 + Math.floor(random() * 3));
  if (action === "buzz") return buzz(update, uid);
  const { ai } = update.room.seats.find((seat) => seat.uid === uid)!;
  const { correct, options } = questionOf(update.room);
  const wrong = options.map((_, index) => index).filter((index) => !correct.includes(index));
  const guess = wrong[Math.floor(random() * wrong.length)] ?? correct[0]!;
  const isKnown = random() < aiLevels[ai!].accuracy;
  submitAnswer(update, uid, isKnown ? correct : [guess, ...correct.slice(1)]);
}

const questionOf = ({ questions, round }: GameRoom) => questions[round - 1]!;

export function placeBet(update: RoomUpdate, uid: Uid, level: number) {
  lockBet(update, uid, level);
  if (remainingSeats(update.room).every((seat) => update.room.bets.has(seat.uid))) askQuestion(update);
}

function lockBet(update: RoomUpdate, uid: Uid, level: number) {
  update.change({ bets: new Map(update.room.bets).set(uid, level) });
  // The others learn the bet only when the betting is over.
  update.send({ action: "blind.bet_locked", data: { uid, level: 0 } });
  update.send({ action: "blind.bet_locked", data: { uid, level } }, uid);
}

export function buzz(update: RoomUpdate, uid: Uid) {
  update.change({ answerers: [uid] });
  update.send({ action: "speed.buzzed", data: { active_player: uid } });
  startClock(update);
}

export function submitAnswer(update: RoomUpdate, uid: Uid, indexes: readonly number[]) {
  recordAnswer(update, uid, indexes);
  if (indexes.length > 0) update.send({ action: "player.answered", data: { uid } });
  if (update.room.answerers.every((one) => update.room.answers.has(one))) judgeAnswers(update);
}

function recordAnswer(update: RoomUpdate, uid: Uid, indexes: readonly number[]) {
  const { answers, phase } = update.room;
  const { correct } = questionOf(update.room);
  const chosen = new Set(indexes);
  const isAnswered = chosen.size > 0;
  const timeMs = isAnswered ? Math.min(update.moment.now - phase.since, times.answer) : times.answer;
  const isRight = chosen.size === correct.length && correct.every((index) => chosen.has(index));
  update.change({
    answers: new Map(answers).set(uid, { indexes: [...chosen], isAnswered, isRight, timeMs }),
  });
}

/** Called when all answers are in, or the time is up. */
function judgeAnswers(update: RoomUpdate) {
  const { mode, answerers, answers, interceptor } = update.room;
  const { afterMistake } = modeRules[mode];
  const [uid] = answerers;
  const answer = answers.get(uid!);
  if (answer?.isRight) return settleRound(update);
  const others = remainingSeats(update.room).filter((seat) => !answers.has(seat.uid));
  if (afterMistake === "other" && interceptor === undefined && others[0])
    return intercept(update, others[0].uid, answer?.isAnswered ? "wrong_answer" : "timeout");
  if (afterMistake !== "buzzer") return settleRound(update);
  update.send({ action: "speed.reopen", data: { failed_uid: uid, all_failed: others.length === 0 } });
  if (others.length === 0) return settleRound(update, "all_buzz_failed");
  update.change({ answerers: [] });
  openBuzzer(update, 0);
}

function intercept(update: RoomUpdate, uid: Uid, reason: string) {
  update.change({ answerers: [uid], interceptor: uid });
  update.send({
    action: "round.intercept",
    data: { intercept_player: uid, duration_sec: seconds(times.intercept), reason },
  });
  startClock(update, times.intercept);
}

/** Updates the scores and lives of the players. */
function countAnswers(update: RoomUpdate, winner: Uid | undefined) {
  const { mode, answers } = update.room;
  const question = questionOf(update.room);
  const { lifeChange } = modeRules[mode];
  for (const [uid, answer] of answers) {
    update.changeSeat(uid, (seat) => ({
      correct: seat.correct + (answer.isRight ? 1 : 0),
      timeMs: seat.timeMs + (answer.isRight ? answer.timeMs : 0),
      wins: seat.wins + (uid === winner ? 1 : 0),
      mistakes: answer.isRight ? seat.mistakes : [...seat.mistakes, { question, answer }],
    }));
    const change = lifeChange ? (answer.isRight ? lifeChange.right : lifeChange.wrong) : 0;
    for (const seat of update.room.seats)
      if (sharedModeRules[mode].isTeam || seat.uid === uid)
        update.changeSeat(seat.uid, ({ lives }) => ({ lives: Math.max(0, lives + change) }));
  }
}

function settleRound(update: RoomUpdate, voidReason = "") {
  const { mode, answerers, answers, bets, interceptor, triedBy } = update.room;
  const question = questionOf(update.room);
  const { winnerOfRound, afterMistake, nextOrder } = modeRules[mode];
  const winner = winnerOfRound?.(update.room);
  countAnswers(update, winner);

  // A teammate may try the question next, and must not see the solution.
  const triedByNow = [...triedBy, ...answers.keys()];
  const isQuestionDone =
    afterMistake !== "teammate" ||
    [...answers.values()].some(({ isRight }) => isRight) ||
    remainingSeats(update.room).every(({ uid }) => triedByNow.includes(uid)) ||
    isDecided(update.room);
  update.send({
    action: "round.result",
    data: {
      correct_indexes: isQuestionDone ? [...question.correct] : [],
      explanation: isQuestionDone ? question.explanation : "",
      note_guid: isQuestionDone ? question.guid : "",
      card_ord: question.ord,
      winner_uid: winner ?? 0,
      intercept_player: interceptor ?? 0,
      void_reason: voidReason,
      results: [...answers].map(([uid, { isAnswered, isRight, indexes, timeMs }]) => {
        const seat = update.room.seats.find((one) => one.uid === uid)!;
        return {
          uid,
          is_correct: isRight,
          correct_count: seat.correct,
          asked_count: seat.correct + seat.mistakes.length,
          wins: seat.wins,
          hp_left: seat.lives,
          answer_indexes: isQuestionDone ? [...indexes] : [],
          confidence: bets.get(uid) ?? 0,
          time_spent_ms: timeMs,
          answered: isAnswered,
        };
      }),
    },
  });
  // The first one in the order may have left the match.
  const rotated = update.room.order.toSorted(
    (one, other) => Number(answerers.includes(one)) - Number(answerers.includes(other)),
  );
  const order = nextOrder?.(update.room, update.moment.random) ?? rotated;
  update.change({ isQuestionDone, triedBy: isQuestionDone ? [] : triedByNow, order });
  update.enter("settled", isPlayed(update.room) ? times.end : times.settle);
}

const isPlayed = (room: GameRoom) =>
  isDecided(room) || (room.isQuestionDone && room.round >= room.questions.length);

/** Whether the match is over before its last question. Duels and arenas need two players, a team only one. */
function isDecided(room: GameRoom): boolean {
  const remaining = remainingSeats(room);
  if (!remaining.some(({ ai }) => !ai)) return true;
  const needed = sharedModeRules[room.mode].isTeam ? 1 : 2;
  return remaining.length < needed || (modeRules[room.mode].isDecided?.(room) ?? false);
}

function finish(update: RoomUpdate) {
  const [best, next] = remainingSeats(update.room).sort(compareSeats(update.room.mode));
  const isDraw = !best || (next && compareSeats(update.room.mode)(best, next) === 0);
  update.change({ winner: isDraw ? 0 : best.uid, plans: [] });
  update.enter("over", Number.POSITIVE_INFINITY);
  const over = (uid: Uid): FromServer => ({ action: "game.over", data: { winner_uid: uid } });
  if (!sharedModeRules[update.room.mode].isTeam) return update.send(over(update.room.winner));
  for (const { uid } of update.room.seats) update.send(over(winnerFor(update.room, uid)), uid);
  update.updateSnapshot(over(0));
}

export function giveUp(update: RoomUpdate, uid: Uid) {
  const { phase, answerers, answers, round, questions, isQuestionDone } = update.room;
  if (phase.name === "over") return;
  if (phase.name === "waiting" || phase.name === "starting") return replaceWithAi(update, uid);
  const isSettled = phase.name === "settled";
  // The match was played to its end, so leaving now is no forfeit.
  if (isSettled && isPlayed(update.room)) return finish(update);
  update.changeSeat(uid, () => ({ isOut: true }));
  update.send({ action: "player.left", data: { uid } });
  if (isDecided(update.room)) {
    update.change({ unplayedRounds: questions.length - (isSettled && isQuestionDone ? round : round - 1) });
    return finish(update);
  }
  if (phase.name === "answering" && answerers.includes(uid) && !answers.has(uid))
    submitAnswer(update, uid, []);
}

/** An AI player takes the seat, so that the others can play. */
function replaceWithAi(update: RoomUpdate, uid: Uid) {
  const { seats, order, phase } = update.room;
  const nameIndex = aiNames.findIndex((_, index) => !seats.some((seat) => seat.uid === aiUid(index)));
  const substitute = aiUid(nameIndex);
  update.changeSeat(uid, () => ({
    uid: substitute,
    name: aiNames[nameIndex]!,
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
