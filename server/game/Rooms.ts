import type { Language, Text } from "../../src/core/text/Text";
import type { Database } from "../database/openDatabase";
import { serverLog } from "../frame/serverLog";
import { endBattle, returnBattle, type Tables } from "./battles";
import { recordOf, reportOf } from "./gameRecord";
import type { Lines, Place, Player, RoomEvents } from "./Lines";
import type { FromApp, GameRoom, Uid } from "./room/GameRoom";
import type { Outcome } from "./room/Play";
import { hear, join, lose, passTime, wakeAt } from "./room/playRoom";
import { winnerFor } from "./room/roomView";
import { tellAbsent } from "./tellAbsent";

/** A learner in a room. */
interface Guest {
  readonly ticket: string;
  language: Language;
  /** The newest of their connections. */
  place: Place | undefined;
}

interface OpenRoom {
  room: GameRoom;
  readonly guests: Map<Uid, Guest>;
  timer: ReturnType<typeof setTimeout> | undefined;
}

interface Ground {
  readonly database: Database<Tables>;
  readonly now: () => number;
  readonly random: () => number;
}

/** Whoever was away at the end still finds the result. */
const keptAfterEndMs = 60_000;
const longestSleepMs = 60_000;

const texts = {
  late: {
    zh: "你没有及时准备好，其他玩家已先开局，宝石已退回",
    en: "You weren't ready in time, so the match started without you. Your gems were refunded.",
  },
  restarting: {
    zh: "服务器正在重启，本局已取消，宝石已退回",
    en: "The server is restarting, so this match was cancelled. Your gems were refunded.",
  },
  broken: {
    zh: "对战异常，本局已取消，宝石已退回",
    en: "Something went wrong, so this match was cancelled. Your gems were refunded.",
  },
} satisfies Record<string, Text>;

/** The rooms that live in this process. What happens in them, `playRoom` decides. */
export class Rooms implements RoomEvents {
  private readonly open = new Map<string, OpenRoom>();
  private readonly ending = new Set<Promise<void>>();
  /** Made after the rooms, since both know each other. */
  lines!: Lines;

  constructor(private readonly ground: Ground) {}

  get size() {
    return this.open.size;
  }

  add(room: GameRoom, guests: ReadonlyMap<Uid, Omit<Guest, "language">>) {
    const entered = [...guests].map(([uid, guest]) => [uid, { ...guest, language: "zh" }] as const);
    const open: OpenRoom = { room, guests: new Map(entered), timer: undefined };
    this.open.set(room.id, open);
    this.sleep(open);
  }

  hear(roomId: string, player: Player, message: FromApp) {
    const open = this.open.get(roomId);
    const guest = open?.guests.get(player.accountId);
    if (!open || !guest) {
      if (message.action === "join_room") this.miss(roomId, player);
      return;
    }
    if (message.action === "join_room") {
      guest.place = player.place;
      guest.language = player.language;
      this.follow(open, join(open.room, player.accountId, this.moment));
    } else this.follow(open, hear(open.room, player.accountId, message, this.moment));
  }

  lose(roomId: string, { accountId, place }: Player, hasLeft: boolean) {
    const open = this.open.get(roomId);
    const guest = open?.guests.get(accountId);
    // Who has come back on another connection is not gone.
    const isLatest = guest?.place?.process === place.process && guest.place.connection === place.connection;
    if (!open || !guest || !isLatest) return;
    guest.place = undefined;
    this.follow(open, lose(open.room, accountId, hasLeft, this.moment));
  }

  /** Whoever comes to a room that is gone gets back what they have paid for that one, and nothing else. */
  async miss(roomId: string, { accountId, place }: Player) {
    await this.giveBack(roomId, accountId);
    this.lines.tell(place, { action: "room_state", data: { room_id: roomId, status: "GAME_OVER" } });
  }

  private get moment() {
    return { now: this.ground.now(), random: this.ground.random };
  }

  private follow(open: OpenRoom, { room, said }: Outcome) {
    const wasOver = open.room.phase.name === "over";
    open.room = room;
    for (const [uid, guest] of open.guests) {
      if (room.seats.some((seat) => seat.uid === uid)) continue;
      open.guests.delete(uid);
      this.dismiss(room, uid, guest, texts.late);
    }
    if (wasOver) return this.say(open, said);
    if (room.phase.name !== "over") {
      this.say(open, said);
      this.sleep(open);
      return;
    }
    clearTimeout(open.timer);
    const ending = this.end(open).then(() => {
      this.say(open, said);
      this.analyse(open);
    });
    this.ending.add(ending);
    ending.finally(() => this.ending.delete(ending));
    open.timer = setTimeout(() => this.open.delete(room.id), keptAfterEndMs);
  }

  private say({ guests }: OpenRoom, said: Outcome["said"]) {
    for (const { to, message } of said) {
      const text = JSON.stringify(message);
      for (const [uid, { place }] of guests)
        if (place && (to === undefined || to === uid)) this.lines.tellText(place, text);
    }
  }

  private sleep(open: OpenRoom) {
    clearTimeout(open.timer);
    const wait = Math.max(0, wakeAt(open.room) - this.ground.now());
    open.timer = setTimeout(
      () => {
        try {
          this.follow(open, passTime(open.room, this.moment));
        } catch (error) {
          serverLog.error(`A room of ${open.room.mode} broke`, error);
          this.cancel(open, texts.broken);
        }
      },
      Math.min(wait, longestSleepMs),
    );
  }

  /** The match ends here, and costs nobody anything. */
  private async cancel({ room, guests, timer }: OpenRoom, reason: Text) {
    clearTimeout(timer);
    this.open.delete(room.id);
    for (const [uid, guest] of guests) await this.dismiss(room, uid, guest, reason);
  }

  /** For this one there is no match, and the gems are back before they hear of it. */
  private async dismiss({ id }: GameRoom, uid: Uid, { place, language }: Guest, reason: Text) {
    await this.giveBack(id, uid);
    if (place) this.lines.tell(place, { action: "game.error", data: { msg: reason[language] } });
  }

  /** Before anybody hears that it is over: the phones ask at once what it has earned them. */
  private async end({ room, guests }: OpenRoom) {
    const { database } = this.ground;
    for (const seat of room.seats) {
      const guest = guests.get(seat.uid);
      if (!guest) continue;
      const { ticket, language } = guest;
      const hasWon = winnerFor(room, seat.uid) === seat.uid;
      const hasStayed = !seat.isOut;
      const unplayed = hasStayed ? room.unplayed : 0;
      const result = { ticket, hasWon, hasStayed, unplayed, record: recordOf(seat) };
      try {
        const xp = await endBattle(database, result, this.moment);
        if (xp === undefined || seat.awaySince === undefined) continue;
        const { now } = this.moment;
        await tellAbsent(database, { accountId: seat.uid, language, hasWon, hasStayed, xp, now });
      } catch (error) {
        serverLog.error("A match could not be settled", error);
      }
    }
  }

  private analyse({ room, guests }: OpenRoom) {
    for (const seat of room.seats) {
      const guest = guests.get(seat.uid);
      if (!guest?.place) continue;
      this.lines.tell(guest.place, {
        action: "game.analysis",
        data: reportOf(recordOf(seat), guest.language),
      });
    }
  }

  private giveBack(roomId: string, accountId: number) {
    return returnBattle(this.ground.database, { roomId, accountId }, this.ground.now()).catch((error) =>
      serverLog.error("Gems could not be given back", error),
    );
  }

  /** Nobody loses anything by a restart. */
  async stop() {
    for (const open of [...this.open.values()]) {
      clearTimeout(open.timer);
      if (open.room.phase.name !== "over") await this.cancel(open, texts.restarting);
    }
    await Promise.all(this.ending);
  }
}
