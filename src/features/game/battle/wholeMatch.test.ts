import * as v from "valibot";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { FromApp, GameRoom } from "../../../../server/game/room/GameRoom";
import { handleMessage, join, openRoom, passTime, wakeAt } from "../../../../server/game/room/playRoom";
import type { RoomOutcome } from "../../../../server/game/room/RoomUpdate";
import { finishBattle, gameChannel } from "../../../core/net/contract/game";
import { type GameMode, gameModes } from "../../../core/net/contract/gameModes";
import { openTestGame } from "../match/openTestGame";
import { BlindModeController } from "../modes/blind/BlindModeController";
import { RouletteModeController } from "../modes/roulette/RouletteModeController";
import { SpeedModeController } from "../modes/speed/SpeedModeController";
import { type GameMatchOutcome, outcomeOf } from "../result/gameOutcome";
import { GameBattle } from "./GameBattle";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** How long a message takes to arrive. */
const latencyMs = 40;

/** Always right, always wrong, or doing nothing. */
type Player = "sharp" | "clueless" | "asleep";

function playOn(battle: GameBattle, player: Player) {
  const { controller } = battle;
  const { snapshot: room, submitted } = battle.state();
  if (player === "asleep" || !room) return;
  if (controller instanceof RouletteModeController && controller.wheel?.isMySpin) controller.spin();
  if (controller instanceof SpeedModeController) controller.buzz();
  if (controller instanceof BlindModeController) controller.placeBet(2);
  if (room.status === "inRound" && controller.isMine(room) && !submitted)
    battle.onOptionTapped(player === "sharp" ? 0 : 1);
}

/** Plays a match with the server's real rules and the app's real sessions. Only the network is simulated. */
async function playMatch(mode: GameMode, players: readonly Player[]) {
  const moment = () => ({ now: Date.now(), random: () => 0.3 });
  const phones = players.map((player, index) => {
    const uid = index + 1;
    const { server, container, session } = openTestGame(mode, uid);
    server.responses[finishBattle.path] = () => ({});
    return { uid, player, server, session, battle: new GameBattle(container, session) };
  });
  const question = { ord: 0, stem: "?", options: ["right", "wrong"], correct: [0], explanation: "" };
  let room: GameRoom = openRoom(
    {
      ...{ id: "r", mode, deckId: 1 },
      questions: [1, 2, 3, 4].map((id) => ({ ...question, id, guid: "" })),
      players: phones.map(({ uid }) => ({ uid, name: `P${uid}`, ai: undefined })),
    },
    moment(),
  );
  let wake: ReturnType<typeof setTimeout>;
  const applyOutcome = ({ room: next, messages }: RoomOutcome) => {
    room = next;
    for (const { to, message } of messages)
      for (const { uid, server } of phones)
        if (to === undefined || to === uid)
          setTimeout(() => server.send(message.action, message.data as never), latencyMs);
    clearTimeout(wake);
    if (room.phase.name !== "over")
      wake = setTimeout(() => applyOutcome(passTime(room, moment())), Math.max(wakeAt(room) - Date.now(), 0));
  };
  for (const { uid, server, session } of phones) {
    server.onMessage = ({ action, data }) => {
      if (action === "match_join") return;
      const message = {
        action,
        data: v.parse(gameChannel.fromApp[action as FromApp["action"]], data),
      } as FromApp;
      const arrive = () =>
        applyOutcome(
          action === "join_room" ? join(room, uid, moment()) : handleMessage(room, uid, message, moment()),
        );
      setTimeout(arrive, latencyMs);
    };
    await session.start();
    server.send("match_found", { room_id: "r", opponent: { name: "" } });
  }
  const start = Date.now();
  while (phones.some(({ session }) => session.current.snapshot?.status !== "gameOver")) {
    if (Date.now() - start > 600_000)
      throw new Error(`The match does not end: ${JSON.stringify(room.phase)}`);
    await vi.advanceTimersByTimeAsync(250);
    for (const { battle, player } of phones) playOn(battle, player);
  }
  return {
    outcomes: phones.map(({ uid, session }) => outcomeOf(session.current.snapshot!, uid)),
    seconds: (Date.now() - start) / 1000,
    countsOnPhones: phones.map(({ session }) =>
      session.current.snapshot!.players.map(({ correctCount, askedCount }) => [correctCount, askedCount]),
    ),
    countsOnServer: room.seats.map(({ correct, mistakes }) => [correct, correct + mistakes.length]),
  };
}

const wins: readonly GameMatchOutcome[] = ["victory", "defeat"];

it.each<[GameMode, readonly Player[], readonly GameMatchOutcome[]]>([
  ["turn_duel", ["sharp", "clueless"], wins],
  ["survival", ["sharp", "clueless"], wins],
  ["relay", ["sharp", "clueless"], ["victory", "victory"]],
  ["arena", ["sharp", "clueless", "clueless"], [...wins, "defeat"]],
  ["roulette", ["sharp", "clueless"], wins],
  ["speed", ["sharp", "clueless"], wins],
  ["blind", ["sharp", "clueless"], wins],
])("plays a match of %s to its end on phones and server", async (mode, players, expected) => {
  const { outcomes, countsOnPhones, countsOnServer } = await playMatch(mode, players);
  expect(outcomes).toEqual(expected);
  for (const counts of countsOnPhones) expect(counts).toEqual(countsOnServer);
});

it.each(gameModes)("ends a match of %s in which nobody does anything", async (mode) => {
  const { seconds } = await playMatch(mode, Array(mode === "arena" ? 3 : 2).fill("asleep"));
  expect(seconds).toBeLessThan(200);
});
