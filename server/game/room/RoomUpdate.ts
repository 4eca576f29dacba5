import * as v from "valibot";
import { roomAfter } from "../../../src/core/net/contract/GameRoomSnapshot";
import { type GameMessage, gameChannel } from "../../../src/core/net/contract/game";
import type { FromServer, GameRoom, PhaseName, RoomMessage, Seat, Uid } from "./GameRoom";

export interface Moment {
  readonly now: number;
  readonly random: () => number;
}

export interface RoomOutcome {
  readonly room: GameRoom;
  readonly messages: readonly RoomMessage[];
}

/** Collects what one event changes in a room, and the messages to send. The original room stays as it is. */
export class RoomUpdate {
  readonly messages: RoomMessage[] = [];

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

  send(message: FromServer, to?: Uid) {
    this.messages.push({ to, message });
    if (to === undefined) this.updateSnapshot(message);
  }

  /** Updates the snapshot that players receive when they reconnect. */
  updateSnapshot({ action, data }: FromServer) {
    const parsed = { action, data: v.parse(gameChannel.fromServer[action], data) } as GameMessage;
    this.change({ snapshot: roomAfter(this.room.snapshot, parsed, this.moment.now)! });
  }

  get outcome(): RoomOutcome {
    return { room: this.room, messages: this.messages };
  }
}
