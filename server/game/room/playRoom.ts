import { blankRoom } from "../../../src/core/net/contract/GameRoomSnapshot";
import type { GameMode } from "../../../src/core/net/contract/gameModes";
import type { FromApp, GameRoom, RoomQuestion, Seat, Uid } from "./GameRoom";
import { modeRules } from "./modeRules";
import { type Moment, type RoomOutcome, RoomUpdate } from "./RoomUpdate";
import { playerOf, stateFor } from "./roomView";
import {
  buzz,
  freshQuestion,
  giveUp,
  performPlan,
  phaseEnds,
  placeBet,
  start,
  startClock,
  submitAnswer,
} from "./rounds";
import { times } from "./times";

interface NewRoom {
  readonly id: string;
  readonly mode: GameMode;
  readonly deckId: number;
  readonly questions: readonly RoomQuestion[];
  readonly players: readonly Pick<Seat, "uid" | "name" | "ai">[];
}

/** Creates a room. Who begins is random, so joining first is no advantage. */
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
    triedBy: [],
    isQuestionDone: true,
    wheelPicks: [],
    winner: 0,
    unplayedRounds: 0,
    snapshot: blankRoom({
      roomId: room.id,
      mode: room.mode,
      deckId,
      totalRounds: room.questions.length,
      players: seats.map(playerOf),
    }),
  };
}

/** When `passTime` has to be called next. */
export function wakeAt({ phase, plans, seats }: GameRoom): number {
  if (phase.name === "over") return Number.POSITIVE_INFINITY;
  const returns = seats.flatMap(({ awaySince, isOut }) =>
    awaySince === undefined || isOut ? [] : [awaySince + times.seat],
  );
  return Math.min(phase.until, ...plans.map(({ at }) => at), ...returns);
}

export function passTime(room: GameRoom, moment: Moment): RoomOutcome {
  const update = new RoomUpdate(room, moment);
  for (const { uid, awaySince, isOut } of room.seats)
    if (awaySince !== undefined && !isOut && moment.now >= awaySince + times.seat) giveUp(update, uid);
  // An action may end the phase, which cancels the other plans.
  for (;;) {
    const due = update.room.plans.find(({ at }) => at <= moment.now);
    if (!due) break;
    update.change({ plans: update.room.plans.filter((plan) => plan !== due) });
    performPlan(update, due);
  }
  if (moment.now >= update.room.phase.until) phaseEnds[update.room.phase.name](update);
  return update.outcome;
}

/** A player has connected or reconnected. */
export function join(room: GameRoom, uid: Uid, moment: Moment): RoomOutcome {
  const update = new RoomUpdate(room, moment);
  update.changeSeat(uid, () => ({ hasJoined: true, awaySince: undefined }));
  update.send({ action: "room_state", data: stateFor(update.room, uid, moment.now) }, uid);
  return update.outcome;
}

/** A connection has ended. Unless the player left on purpose, their seat is kept for `times.seat`. */
export function handleDisconnect(room: GameRoom, uid: Uid, hasLeft: boolean, moment: Moment): RoomOutcome {
  const update = new RoomUpdate(room, moment);
  if (hasLeft) giveUp(update, uid);
  else update.changeSeat(uid, ({ awaySince }) => ({ awaySince: awaySince ?? moment.now }));
  return update.outcome;
}

/** Ignores messages that are not allowed now: the phone may be slow, or the player may cheat. */
export function handleMessage(room: GameRoom, uid: Uid, message: FromApp, moment: Moment): RoomOutcome {
  const update = new RoomUpdate(room, moment);
  const { phase, answerers, answers, round, seats } = room;
  const seat = seats.find((one) => one.uid === uid);
  if (!seat || seat.isOut) return update.outcome;
  if ("roundIndex" in message.data && (message.data.roundIndex ?? round) !== round) return update.outcome;
  switch (message.action) {
    case "ready":
      if (phase.name !== "waiting") break;
      update.changeSeat(uid, () => ({ isReady: true, hasJoined: true }));
      if (update.room.seats.every(({ isReady }) => isReady)) start(update);
      break;
    case "submit_answer":
      if (phase.name === "answering" && answerers.includes(uid) && !answers.has(uid))
        submitAnswer(update, uid, message.data.selectedIndexes);
      break;
    case "wheel_done": {
      const chosen = seats.find((one) => one.uid === answerers[0]);
      const mayStop = chosen?.uid === uid || chosen?.ai !== undefined;
      if (phase.name === "spinning" && mayStop) startClock(update);
      break;
    }
    case "place_bet":
      if (phase.name === "betting" && !room.bets.has(uid)) placeBet(update, uid, message.data.level);
      break;
    case "buzz_in":
      if (
        phase.name === "buzzing" &&
        !answers.has(uid) &&
        moment.now >= phase.until - times.buzz - times.grace
      )
        buzz(update, uid);
      break;
  }
  return update.outcome;
}
