import type { Language, Text } from "../../src/core/text/Text";
import { serverLog } from "../core/serverLog";
import type { Database } from "../database/openDatabase";
import { endBattle, refundBattle, type Tables } from "./battles";
import { recordOf, reportOf } from "./gameRecord";
import { notifyAbsentPlayer } from "./notifyAbsentPlayer";
import type { ConnectionAddress, Player, PlayerConnections, RoomEvents } from "./PlayerConnections";
import type { FromApp, GameRoom, Uid } from "./room/GameRoom";
import { handleDisconnect, handleMessage, join, passTime, wakeAt } from "./room/playRoom";
import type { RoomOutcome } from "./room/RoomUpdate";
import { winnerFor } from "./room/roomView";

/** A learner in a room. */
interface Guest {
  readonly ticket: string;
  language: Language;
  /** Their newest connection. `undefined` while they are disconnected. */
  place: ConnectionAddress | undefined;
}

interface OpenRoom {
  room: GameRoom;
  readonly guests: Map<Uid, Guest>;
  timer: ReturnType<typeof setTimeout> | undefined;
}

interface GameContext {
  readonly database: Database<Tables>;
  readonly now: () => number;
  readonly random: () => number;
}

/** How long a finished room stays open for players who were disconnected at the end. */
const keptAfterEndMs = 60_000;
const maxSleepMs = 60_000;

const texts = {
  late: {
    zh: "你没有及时准备好，其他玩家已先开局，宝石已退回",
    en: "You weren't ready in time, so the match started without you. Your gems were refunded.",
  },
  missed: { zh: "这局对战已在你离开时结束", en: "This match ended while you were away." },
  restarting: {
    zh: "服务器正在重启，本局已取消，宝石已退回",
    en: "The server is restarting, so this match was cancelled. Your gems were refunded.",
  },
  broken: {
    zh: "对战异常，本局已取消，宝石已退回",
    en: "Something went wrong, so this match was cancelled. Your gems were refunded.",
  },
} satisfies Record<string, Text>;

/** The game rooms of this process: connections, timers and payments. `playRoom` has the course of a match. */
export class Rooms implements RoomEvents {
  private readonly rooms = new Map<string, OpenRoom>();
  private readonly ending = new Set<Promise<void>>();
  /** Set after construction: `PlayerConnections` needs the rooms in its constructor. */
  connections!: PlayerConnections;

  constructor(private readonly context: GameContext) {}

  add(room: GameRoom, guests: Map<Uid, Guest>) {
    const open: OpenRoom = { room, guests, timer: undefined };
    this.rooms.set(room.id, open);
    this.startTimer(open);
  }

  handleMessage(roomId: string, player: Player, message: FromApp) {
    const open = this.rooms.get(roomId);
    const guest = open?.guests.get(player.accountId);
    if (!open || !guest) {
      if (message.action === "join_room") this.handleMissingRoom(roomId, player);
      return;
    }
    if (message.action === "join_room") {
      guest.place = player.place;
      guest.language = player.language;
      this.apply(open, join(open.room, player.accountId, this.moment));
    } else this.apply(open, handleMessage(open.room, player.accountId, message, this.moment));
  }

  handleDisconnect(roomId: string, { accountId, place }: Player, hasLeft: boolean) {
    const open = this.rooms.get(roomId);
    const guest = open?.guests.get(accountId);
    // The player may have reconnected before the old connection ended.
    const isLatest = guest?.place?.process === place.process && guest.place.connection === place.connection;
    if (!open || !guest || !isLatest) return;
    guest.place = undefined;
    this.apply(open, handleDisconnect(open.room, accountId, hasLeft, this.moment));
  }

  /**
   * Tells a player that their room no longer exists. Refunds this match, but no others, unless it was played to
   * its end.
   */
  async handleMissingRoom(roomId: string, { accountId, place, language }: Player) {
    await this.refund(roomId, accountId);
    const battle = await this.context.database
      .selectFrom("game_battles")
      .select("state")
      .where("room_id", "=", roomId)
      .where("account_id", "=", accountId)
      .executeTakeFirst()
      .catch(() => undefined);
    if (battle?.state === "over") {
      this.connections.send(place, { action: "game.error", data: { msg: texts.missed[language] } });
      return;
    }
    this.connections.send(place, { action: "room_state", data: { room_id: roomId, status: "GAME_OVER" } });
  }

  private get moment() {
    return { now: this.context.now(), random: this.context.random };
  }

  private apply(open: OpenRoom, { room, messages }: RoomOutcome) {
    const wasOver = open.room.phase.name === "over";
    open.room = room;
    for (const [uid, guest] of open.guests) {
      if (room.seats.some((seat) => seat.uid === uid)) continue;
      open.guests.delete(uid);
      this.dismiss(room, uid, guest, texts.late);
    }
    if (wasOver) return this.send(open, messages);
    if (room.phase.name !== "over") {
      this.send(open, messages);
      this.startTimer(open);
      return;
    }
    clearTimeout(open.timer);
    const ending = this.end(open).then(() => {
      this.send(open, messages);
      this.sendReports(open);
    });
    this.ending.add(ending);
    ending.finally(() => this.ending.delete(ending));
    open.timer = setTimeout(() => this.rooms.delete(room.id), keptAfterEndMs);
  }

  private send({ guests }: OpenRoom, messages: RoomOutcome["messages"]) {
    for (const { to, message } of messages) {
      const text = JSON.stringify(message);
      for (const [uid, { place }] of guests)
        if (place && (to === undefined || to === uid)) this.connections.sendText(place, text);
    }
  }

  private startTimer(open: OpenRoom) {
    clearTimeout(open.timer);
    const wait = Math.max(0, wakeAt(open.room) - this.context.now());
    open.timer = setTimeout(
      () => {
        try {
          this.apply(open, passTime(open.room, this.moment));
        } catch (error) {
          serverLog.error(
            `The ${open.room.mode} match in room ${open.room.id} has failed and is cancelled`,
            error,
          );
          this.cancel(open, texts.broken);
        }
      },
      Math.min(wait, maxSleepMs),
    );
  }

  /** Cancels the match and refunds all players. */
  private async cancel({ room, guests, timer }: OpenRoom, reason: Text) {
    clearTimeout(timer);
    this.rooms.delete(room.id);
    for (const [uid, guest] of guests) await this.dismiss(room, uid, guest, reason);
  }

  /** Refunds the gems, and then tells the player why the match does not take place. */
  private async dismiss({ id }: GameRoom, uid: Uid, { place, language }: Guest, reason: Text) {
    await this.refund(id, uid);
    if (place) this.connections.send(place, { action: "game.error", data: { msg: reason[language] } });
  }

  /** Stores results and rewards before the players are informed, because their phones fetch them at once. */
  private async end({ room, guests }: OpenRoom) {
    const { database } = this.context;
    for (const seat of room.seats) {
      const guest = guests.get(seat.uid);
      if (!guest) continue;
      const { ticket, language } = guest;
      const hasWon = winnerFor(room, seat.uid) === seat.uid;
      const hasStayed = !seat.isOut;
      const unplayedRounds = hasStayed ? room.unplayedRounds : 0;
      const result = { ticket, hasWon, hasStayed, unplayedRounds, record: recordOf(seat) };
      try {
        const xp = await endBattle(database, result, this.moment);
        if (xp === undefined || seat.awaySince === undefined) continue;
        const { now } = this.moment;
        await notifyAbsentPlayer(database, { accountId: seat.uid, language, hasWon, hasStayed, xp, now });
      } catch (error) {
        serverLog.error(`The result of account ${seat.uid} in room ${room.id} could not be stored`, error);
      }
    }
  }

  private sendReports({ room, guests }: OpenRoom) {
    for (const seat of room.seats) {
      const guest = guests.get(seat.uid);
      if (!guest?.place) continue;
      this.connections.send(guest.place, {
        action: "game.analysis",
        data: reportOf(recordOf(seat), guest.language),
      });
    }
  }

  private refund(roomId: string, accountId: number) {
    return refundBattle(this.context.database, { roomId, accountId }, this.context.now()).catch((error) =>
      serverLog.error(`The gems of account ${accountId} for room ${roomId} could not be refunded`, error),
    );
  }

  /** Cancels and refunds the running matches, so that a restart costs the players nothing. */
  async stop() {
    for (const open of [...this.rooms.values()]) {
      clearTimeout(open.timer);
      if (open.room.phase.name !== "over") await this.cancel(open, texts.restarting);
    }
    await Promise.all(this.ending);
  }
}
