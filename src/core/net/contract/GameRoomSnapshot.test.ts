import { describe, expect, it } from "vitest";
import { readMessage } from "./channel";
import { type GameRoomSnapshot, roomAfter, stateOf } from "./GameRoomSnapshot";
import { gameChannel } from "./game";

const now = 1_000_000;

const receive = (room: GameRoomSnapshot | undefined, action: string, data: object = {}) => {
  const message = readMessage(gameChannel.fromServer, JSON.stringify({ action, data }));
  if (!message) throw new Error(`${action} cannot be read`);
  return roomAfter(room, message, now);
};

const players = [
  { uid: 1, name: "Anna", hp: 3, combo: 2, correct_count: 4 },
  { uid: 2, name: "Ben", hp: 3, combo: 2, correct_count: 4 },
];
const speedRoom = receive(undefined, "room_state", {
  room_id: "r",
  mode: "speed",
  players,
  active_player: 2,
})!;

describe("a room", () => {
  it.each([
    [
      "a question for an unknown room",
      undefined,
      "round.question",
      {},
      { mode: "survival", currentRound: 1, countdown: 15 },
    ],
    [
      "the next question without its number",
      { ...speedRoom, currentRound: 3 },
      "round.question",
      {},
      { currentRound: 4 },
    ],
    [
      "a question to buzz for, without an active player",
      speedRoom,
      "round.question",
      {},
      { activePlayer: undefined },
    ],
    [
      "a question of another mode, where the active player stays",
      { ...speedRoom, mode: "arena" as const },
      "round.question",
      {},
      { activePlayer: 2 },
    ],
    ["a bet that ends soon", speedRoom, "round.bet_start", { bet_deadline: now + 3200 }, { betCountdown: 4 }],
    [
      "a bet, with a clock that is wrong by minutes",
      speedRoom,
      "round.bet_start",
      { bet_deadline: now + 1e6 },
      { betCountdown: 5 },
    ],
    ["a bet that has ended", speedRoom, "round.bet_start", { bet_deadline: 1 }, { betCountdown: 0 }],
    [
      "an unknown status",
      undefined,
      "room_state",
      { status: "DANCING" },
      { status: "idle", totalRounds: 10 },
    ],
    [
      "a room in which a player intercepts",
      undefined,
      "room_state",
      { status: "ROUND_INTERCEPT" },
      { status: "inRound", isInterceptStage: true },
    ],
    [
      "the end, without a winner",
      { ...speedRoom, winnerUid: 2 },
      "game.over",
      {},
      { status: "gameOver", winnerUid: 2 },
    ],
    ["a report", speedRoom, "game.analysis", {}, speedRoom],
  ])("after %s", (_what, room, action, data, expected) => {
    expect(receive(room, action, data)).toMatchObject(expected);
  });

  it("applies the results of a round to each player", () => {
    const roomWithQuestion = receive(speedRoom, "round.question", { card_id: 7, options: ["a", "b"] });
    const room = receive(roomWithQuestion, "round.result", {
      correct_indexes: [1],
      results: [
        { uid: 1, is_correct: true, correct_count: 5, hp_left: 4, time_spent_ms: 900 },
        { uid: 2, is_correct: true, correct_count: -1, hp_left: 2, answered: false },
        { uid: 9, is_correct: true },
      ],
    });
    expect(room).toMatchObject({
      status: "roundSettle",
      question: { cardId: 7, correctIndexes: [1] },
      players: [
        { hp: 4, combo: 3, correctCount: 5, hasAnswered: true, timeSpentMs: 900 },
        { hp: 2, combo: 2, correctCount: 4, hasAnswered: false },
      ],
    });
  });

  it("is the same for a player who reconnects", () => {
    const room = receive(
      receive(speedRoom, "round.question", { options: ["a"], active_player: 1, buzz_lock_sec: 3 }),
      "player.answered",
      { uid: 1 },
    )!;
    expect(receive(undefined, "room_state", stateOf(room))).toEqual(room);
  });

  it("ignores invalid messages", () => {
    for (const text of [
      "{",
      "[]",
      '{"action":"round.result","data":[]}',
      '{"action":"toString"}',
      '{"action":"dance"}',
    ])
      expect(readMessage(gameChannel.fromServer, text)).toBeUndefined();
  });
});
