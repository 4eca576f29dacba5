import { expect, it } from "vitest";
import { readMessage } from "../../../src/core/net/contract/channel";
import { type GameRoomSnapshot, roomAfter } from "../../../src/core/net/contract/GameRoomSnapshot";
import { gameChannel } from "../../../src/core/net/contract/game";
import type { GameMode } from "../../../src/core/net/contract/gameModes";
import type { FromApp, GameRoom, Seat } from "./GameRoom";
import { handleDisconnect, handleMessage, join, openRoom, passTime, wakeAt } from "./playRoom";
import type { RoomOutcome } from "./RoomUpdate";

type NewPlayer = Pick<Seat, "uid" | "name" | "ai">;

/** One letter per answer: `r` right, `w` wrong, capitals slow, `.` none, `x` leaves, `~` goes offline. */
type Script = string;

const questions = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    id: 100 + index,
    guid: `note-${index}`,
    ord: 0,
    stem: `Question ${index}`,
    options: ["right", "wrong", "wrong, too"],
    correct: [0],
    explanation: "Because.",
  }));

/** A simulated phone. It knows the room only by its messages, and answers by its script. */
class Phone {
  snapshot: GameRoomSnapshot | undefined;
  readonly receivedActions: string[] = [];
  private turns = 0;

  constructor(
    readonly uid: number,
    private readonly script: Script,
    private readonly schedule: (ms: number, act: () => RoomOutcome | FromApp) => void,
    private readonly leave: (hasLeft: boolean) => RoomOutcome,
    private readonly now: () => number,
  ) {}

  receive(text: string) {
    const message = readMessage(gameChannel.fromServer, text)!;
    const before = this.snapshot;
    this.receivedActions.push(message.action);
    this.snapshot = roomAfter(before, message, this.now());
    const { mode, activePlayer, spinner, interceptPlayer, currentRound, players } = this.snapshot!;
    const here = { roomId: "r", roundIndex: currentRound };
    const isMine = activePlayer === this.uid;
    switch (message.action) {
      case "round.bet_start":
        // Player 1 always places the highest bet.
        if (this.uid === 1) this.schedule(500, () => ({ action: "place_bet", data: { ...here, level: 3 } }));
        break;
      case "round.question":
        if (mode === "speed") this.schedule(this.delay(4000), () => ({ action: "buzz_in", data: here }));
        else if (mode === "roulette") this.schedule(3000, () => ({ action: "wheel_done", data: here }));
        if (
          mode === "roulette" ? isMine : !activePlayer || isMine || (mode === "arena" && spinner === this.uid)
        )
          if (mode !== "speed") this.answer(mode === "roulette" ? 4000 : 1000);
        break;
      case "speed.buzzed":
        if (isMine) this.answer(1000);
        break;
      case "speed.reopen":
        if (message.data.failedUid !== this.uid && !message.data.allFailed)
          this.schedule(1000, () => ({ action: "buzz_in", data: here }));
        break;
      case "round.intercept":
        if (interceptPlayer === this.uid) this.answer(1000);
        break;
    }
    expect(players.every(({ uid }) => uid > 0)).toBe(true);
  }

  private get nextLetter() {
    return this.script[Math.min(this.turns, this.script.length - 1)]!;
  }

  private delay(ms: number) {
    return /[A-Z]/.test(this.nextLetter) ? ms + 2000 : ms;
  }

  private answer(ms: number) {
    const letter = this.nextLetter;
    const delay = this.delay(ms);
    this.turns += 1;
    if (letter === ".") return;
    if (letter === "x" || letter === "~") return this.schedule(delay, () => this.leave(letter === "x"));
    const selectedIndexes = letter.toLowerCase() === "r" ? [0] : [1];
    this.schedule(delay, () => ({
      action: "submit_answer",
      // The server must ignore the time that the phone reports.
      data: { roomId: "r", roundIndex: this.snapshot!.currentRound, selectedIndexes, timeSpentMs: 1 },
    }));
  }
}

/** Plays a whole match with a simulated clock. */
function play(mode: GameMode, scripts: readonly Script[], { rounds = 4, random = () => 0 } = {}) {
  let now = 1_000_000;
  const moment = () => ({ now, random });
  let room: GameRoom = openRoom(
    {
      id: "r",
      mode,
      deckId: 1,
      questions: questions(rounds),
      players: scripts.map((_, index) => ({ uid: index + 1, name: `P${index + 1}`, ai: undefined })),
    },
    moment(),
  );
  const calls: { at: number; uid: number; act: () => RoomOutcome | FromApp }[] = [];
  const offlineUids = new Set<number>();
  const phones = scripts.map((script, index) => {
    const uid = index + 1;
    const leave = (hasLeft: boolean) => {
      offlineUids.add(uid);
      return handleDisconnect(room, uid, hasLeft, moment());
    };
    return new Phone(
      uid,
      script,
      (ms, act) => calls.push({ at: now + ms, uid, act }),
      leave,
      () => now,
    );
  });
  const applyOutcome = ({ room: next, messages }: RoomOutcome) => {
    room = next;
    for (const { to, message } of messages)
      for (const phone of phones)
        if ((to === undefined || to === phone.uid) && !offlineUids.has(phone.uid))
          phone.receive(JSON.stringify(message));
  };
  for (const { uid } of phones) applyOutcome(join(room, uid, moment()));
  for (const { uid } of phones)
    applyOutcome(handleMessage(room, uid, { action: "ready", data: { roomId: "r" } }, moment()));
  for (let steps = 0; room.phase.name !== "over"; steps += 1) {
    if (steps > 500) throw new Error(`The match does not end: ${JSON.stringify(room.phase)}`);
    const call = calls.sort((one, other) => one.at - other.at)[0];
    const wake = wakeAt(room);
    if (!call || wake <= call.at) {
      now = Math.max(now, wake);
      applyOutcome(passTime(room, moment()));
      continue;
    }
    calls.shift();
    now = call.at;
    if (offlineUids.has(call.uid)) continue;
    const result = call.act();
    applyOutcome("room" in result ? result : handleMessage(room, call.uid, result, moment()));
  }
  return { room, phones, seconds: Math.round((now - 1_000_000) / 1000) };
}

it.each<
  [
    GameMode,
    string,
    readonly Script[],
    { winners: readonly number[]; correct: readonly number[]; rounds?: number; unplayedRounds?: number },
  ]
>([
  ["turn_duel", "more right answers", ["rr", "rw"], { winners: [1, 1], correct: [2, 1] }],
  ["turn_duel", "a tie: the faster one", ["RR", "rr"], { winners: [2, 2], correct: [2, 2] }],
  ["turn_duel", "equal answers and times: a draw", ["rr", "rr"], { winners: [0, 0], correct: [2, 2] }],
  ["turn_duel", "no answers against wrong ones: a draw", ["..", "ww"], { winners: [0, 0], correct: [0, 0] }],
  ["turn_duel", "one leaves", ["rx", "ww"], { winners: [2, 2], correct: [1, 0], unplayedRounds: 2 }],
  ["turn_duel", "one loses the network", ["r~", "ww"], { winners: [2, 2], correct: [1, 0], rounds: 8 }],
  ["survival", "a mistake costs the only life", ["r", "w"], { winners: [1, 1], correct: [1, 0] }],
  ["survival", "both out at once: a draw at any speed", ["W", "w"], { winners: [0, 0], correct: [0, 0] }],
  [
    "survival",
    "both out at once: only correct answers count for speed",
    ["rwW", "Rww"],
    { winners: [1, 1], correct: [1, 1] },
  ],
  ["survival", "all correct: the faster one", ["R", "r"], { winners: [2, 2], correct: [4, 4] }],
  [
    "relay",
    "for each question, one of the team is right",
    ["rw", "rr"],
    { winners: [1, 2], correct: [1, 3] },
  ],
  [
    "relay",
    "after one has left, the others still take turns",
    ["x", "r", "r"],
    { winners: [0, 2, 3], correct: [0, 2, 2] },
  ],
  ["relay", "no lives left", ["w", "w"], { winners: [999_000, 999_000], correct: [0, 0] }],
  ["arena", "a champion who is right stays", ["r", "w", "w"], { winners: [1, 1, 1], correct: [4, 0, 0] }],
  [
    "arena",
    "a faster challenger becomes champion",
    ["R", "r", "w"],
    { winners: [2, 2, 2], correct: [2, 4, 0] },
  ],
  ["roulette", "the other player answers after a mistake", ["w", "r"], { winners: [2, 2], correct: [0, 4] }],
  ["roulette", "a tie: a draw at any speed", ["R", "r"], { winners: [0, 0], correct: [2, 2] }],
  ["speed", "the first to buzz", ["r", "R"], { winners: [1, 1], correct: [4, 0] }],
  ["speed", "the second to buzz, after a mistake", ["w", "R"], { winners: [2, 2], correct: [0, 4] }],
  ["speed", "all wrong: a draw", ["w", "W"], { winners: [0, 0], correct: [0, 0] }],
  ["blind", "both right: the higher bet", ["R", "r"], { winners: [1, 1], correct: [4, 4] }],
  ["blind", "both wrong: the lower bet", ["w", "w"], { winners: [2, 2], correct: [0, 0] }],
])("%s: %s", (mode, _what, scripts, { winners, correct, rounds, unplayedRounds }) => {
  const { room, phones } = play(mode, scripts, { rounds });
  expect(room.seats.map((seat) => seat.correct)).toEqual(correct);
  if (unplayedRounds !== undefined) expect(room.unplayedRounds).toBe(unplayedRounds);
  const remainingPhones = phones.filter(({ receivedActions }) => receivedActions.at(-1) === "game.over");
  expect(remainingPhones.length).toBeGreaterThan(0);
  for (const { uid, snapshot } of remainingPhones)
    expect(snapshot).toMatchObject({ status: "gameOver", winnerUid: winners[uid - 1] });
});

const random = () => 0;
const anna: NewPlayer = { uid: 1, name: "Anna", ai: undefined };
const ben: NewPlayer = { uid: 2, name: "Ben", ai: undefined };
const momo: NewPlayer = { uid: 999_001, name: "AI Momo", ai: "medium" };
const appMessage = (action: FromApp["action"], data: object = {}) =>
  ({ action, data: { roomId: "r", ...data } }) as FromApp;
const answerWith = (...selectedIndexes: number[]) =>
  appMessage("submit_answer", { selectedIndexes, timeSpentMs: 1 });

/** Opens a room at time 0, with players who are all ready. */
function openReadyRoom(mode: GameMode, { rounds = 4, players = [anna, ben] } = {}) {
  const now = 0;
  let room = openRoom({ id: "r", mode, deckId: 1, questions: questions(rounds), players }, { now, random });
  for (const { uid } of players) room = handleMessage(room, uid, appMessage("ready"), { now, random }).room;
  return room;
}

const lateAnswer = { selectedIndexes: [0], timeSpentMs: 1, roundIndex: 0 };

it.each<[string, GameMode, readonly [uid: number, message: FromApp, afterMs?: number][]]>([
  ["answers the question of another player", "turn_duel", [[2, answerWith(0)]]],
  ["answers without having buzzed", "speed", [[1, answerWith(0)]]],
  ["buzzes during the reading time", "speed", [[1, appMessage("buzz_in"), 1000]]],
  ["stops the wheel of another player", "roulette", [[2, appMessage("wheel_done", { roundIndex: 1 })]]],
  ["answers before the wheel has stopped", "roulette", [[1, answerWith(0)]]],
  ["bets after the question was shown", "survival", [[1, appMessage("place_bet", { level: 3 })]]],
  ["is not in the room", "survival", [[3, answerWith(0)]]],
  ["answers an earlier question", "survival", [[1, appMessage("submit_answer", lateAnswer)]]],
])("ignores a player who %s", (_what, mode, messages) => {
  let room = openReadyRoom(mode);
  const now = wakeAt(room);
  room = passTime(room, { now, random }).room;
  expect(room.snapshot.status).toBe("inRound");
  for (const [uid, message, afterMs = 10] of messages)
    expect(handleMessage(room, uid, message, { now: now + afterMs, random })).toEqual({ room, messages: [] });
});

it("sends a phone that reconnects during the wheel less than the full time, so that it spins no wheel", () => {
  let room = openReadyRoom("roulette");
  const now = wakeAt(room);
  room = passTime(room, { now, random }).room;
  const [state] = join(room, 1, { now: now + 1000, random }).messages;
  expect(state!.message.data).toMatchObject({ status: "IN_ROUND", countdown: 14 });
});

it("finishes a match normally if a player leaves while the last result is shown", () => {
  let { room } = passTime(openReadyRoom("turn_duel", { rounds: 1 }), { now: 3500, random });
  room = handleMessage(room, 1, answerWith(0), { now: 4000, random }).room;
  room = handleDisconnect(room, 1, true, { now: 5000, random }).room;
  expect(room).toMatchObject({ winner: 1, unplayedRounds: 0, phase: { name: "over" } });
  expect(room.seats[0]!.isOut).toBe(false);
});

it("counts the first answer only, by the server's clock, and hides the solution until all have answered", () => {
  const question = passTime(openReadyRoom("survival"), { now: 3500, random });
  const wrong = handleMessage(question.room, 1, answerWith(1), { now: 5500, random });
  const right = handleMessage(wrong.room, 1, answerWith(0), { now: 5600, random });
  expect(JSON.stringify([question.messages, wrong.messages])).not.toContain("correct");
  const { messages } = handleMessage(right.room, 2, answerWith(0), { now: 6500, random });
  expect(messages.at(-1)!.message.data).toMatchObject({
    correct_indexes: [0],
    results: [
      { uid: 1, is_correct: false, time_spent_ms: 2000 },
      { uid: 2, is_correct: true, time_spent_ms: 3000 },
    ],
  });
});

it("hides a bet from the others until the betting is over", () => {
  const { room } = passTime(openReadyRoom("blind"), { now: 3500, random });
  const bet = handleMessage(room, 1, appMessage("place_bet", { level: 3 }), { now: 4000, random });
  const toBen = [...bet.messages, ...join(bet.room, 2, { now: 4100, random }).messages].filter(
    ({ to }) => to !== 1,
  );
  expect(JSON.stringify(toBen)).not.toMatch(/"(level|confidence)":3/);
  const last = handleMessage(bet.room, 2, appMessage("place_bet", { level: 1 }), { now: 4500, random });
  const bets = last.room.snapshot.players.map(({ confidence }) => confidence);
  expect({ status: last.room.snapshot.status, bets }).toEqual({ status: "inRound", bets: [3, 1] });
});

it("lets an AI player bet in every round", () => {
  let room = openReadyRoom("blind", { players: [anna, momo] });
  const roundsWithBet = new Set<number>();
  while (room.phase.name !== "over") {
    room = passTime(room, { now: wakeAt(room), random }).room;
    if (room.phase.name === "betting" && room.bets.has(momo.uid)) roundsWithBet.add(room.round);
  }
  expect([...roundsWithBet]).toEqual([1, 2, 3, 4]);
});
