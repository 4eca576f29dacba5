import * as v from "valibot";
import { roomAfter } from "../../../src/core/net/contract/GameRoomSnapshot";
import { type GameMessage, gameChannel } from "../../../src/core/net/contract/game";
import type { FromServer, GameRoom, PhaseName, Said, Seat, Uid } from "./GameRoom";

/** How long everything takes. The phones count in whole seconds, and begin a little later than the server. */
export const times = {
  /** For everybody to come and be ready. */
  gather: 15_000,
  /** The phones count down three seconds before the first question. */
  start: 3500,
  /** An answer that was ticked and not sent comes a second after the phone's zero. */
  grace: 2000,
  spin: 7000,
  read: 3000,
  buzz: 5000,
  intercept: 5000,
  /** To hear and read what was right. */
  settle: 5000,
  end: 3000,
  /** Whoever is gone for so long has given up. */
  away: 45_000,
} as const;

export const seconds = (ms: number) => Math.max(0, Math.ceil(ms / 1000));

export interface Moment {
  readonly now: number;
  readonly random: () => number;
}

export interface Outcome {
  readonly room: GameRoom;
  readonly said: readonly Said[];
}

/** One call from outside. What happens in it is collected here; the room that came in stays as it was. */
export class Play {
  readonly said: Said[] = [];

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

  tell(message: FromServer, to?: Uid) {
    this.said.push({ to, message });
    if (to === undefined) this.note(message);
  }

  /** So that whoever comes back sees what the others see. */
  note({ action, data }: FromServer) {
    const heard = { action, data: v.parse(gameChannel.fromServer[action], data) } as GameMessage;
    this.change({ snapshot: roomAfter(this.room.snapshot, heard, this.moment.now)! });
  }

  get outcome(): Outcome {
    return { room: this.room, said: this.said };
  }
}
