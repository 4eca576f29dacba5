import type { Language } from "../../src/core/text/Text";
import { openPost, type Post } from "../database/openPost";
import type { AccountId } from "../frame/Api";
import type { Line } from "../frame/Channels";
import type { FromApp, FromServer } from "./room/GameRoom";

/** Where a learner's connection is: in which process, and its number there. */
export interface Place {
  readonly process: string;
  readonly connection: number;
}

export interface Player {
  readonly accountId: AccountId;
  readonly language: Language;
  readonly place: Place;
}

/** What reaches a room, from whichever process the player is connected to. */
export interface RoomEvents {
  hear(roomId: string, player: Player, message: FromApp): void;
  /** The process with this room is gone. */
  miss(roomId: string, player: Player): void;
  /** The connection has ended. */
  lose(roomId: string, player: Player, hasLeft: boolean): void;
}

type Letter =
  | { readonly to: "player"; readonly connection: number; readonly text: string; readonly roomId?: string }
  | { readonly to: "room"; readonly roomId: string; readonly player: Player; readonly message: FromApp }
  | { readonly to: "room"; readonly roomId: string; readonly player: Player; readonly hasLeft: boolean };

const processOf = (roomId: string) => roomId.split(".")[0] ?? "";

interface Connected {
  readonly line: Pick<Line, "sendText">;
  readonly player: Player;
  /** The only room where they are heard. */
  roomId?: string;
}

/**
 * The way between players and rooms. A room lives in one process, whose address its id begins with; the players may be
 * connected to others.
 */
export class Lines {
  private readonly connected = new Map<number, Connected>();
  private readonly post: Post;
  private count = 0;

  constructor(
    databaseUrl: string | undefined,
    private readonly rooms: RoomEvents,
  ) {
    this.post = openPost(databaseUrl, (letter) => this.read(letter as Letter));
  }

  get process() {
    return this.post.address;
  }

  add(line: Pick<Line, "sendText">, who: Pick<Player, "accountId" | "language">): Player {
    this.count += 1;
    const player = { ...who, place: { process: this.process, connection: this.count } };
    this.connected.set(this.count, { line, player });
    return player;
  }

  /** The connection is gone: the room that it was in hears of it. */
  remove(player: Player, hasLeft: boolean) {
    const roomId = this.connected.get(player.place.connection)?.roomId;
    this.connected.delete(player.place.connection);
    if (roomId) this.toRoom({ to: "room", roomId, player, hasLeft });
  }

  /** Other processes whose rooms somebody here plays in. */
  get neighbours(): ReadonlySet<string> {
    const all = [...this.connected.values()].flatMap(({ roomId }) => (roomId ? [processOf(roomId)] : []));
    return new Set(all.filter((process) => process !== this.process));
  }

  /** Its rooms are gone with it, and whoever is connected here and played there is told by this process. */
  loseProcess(process: string) {
    for (const { player, roomId } of this.connected.values())
      if (roomId && processOf(roomId) === process) this.rooms.miss(roomId, player);
  }

  get isAlone() {
    return this.post.isAlone;
  }

  isThere(process: string) {
    return this.post.isThere(process);
  }

  tell(place: Place, message: FromServer, roomId?: string) {
    this.tellText(place, JSON.stringify(message), roomId);
  }

  /** With a room, the player is in that one from now on. */
  tellText({ process, connection }: Place, text: string, roomId?: string) {
    const letter = { to: "player", connection, text, roomId } as const;
    if (process === this.process) this.read(letter);
    else this.post.send(process, letter);
  }

  async hear(player: Player, roomId: string, message: FromApp) {
    const connected = this.connected.get(player.place.connection);
    if (!connected) return;
    if (message.action === "join_room") {
      this.enter(connected, roomId);
      const process = processOf(roomId);
      if (process !== this.process && !(await this.post.isThere(process)))
        return this.rooms.miss(roomId, player);
    }
    if (connected.roomId === roomId) this.toRoom({ to: "room", roomId, player, message });
  }

  /** Whoever goes into a room has left the one before. */
  private enter(connected: Connected, roomId: string) {
    const before = connected.roomId;
    connected.roomId = roomId;
    if (before && before !== roomId)
      this.toRoom({ to: "room", roomId: before, player: connected.player, hasLeft: true });
  }

  private toRoom(letter: Extract<Letter, { to: "room" }>) {
    const process = processOf(letter.roomId);
    if (process === this.process) this.read(letter);
    else this.post.send(process, letter);
  }

  private read(letter: Letter) {
    if (letter.to === "player") {
      const connected = this.connected.get(letter.connection);
      if (!connected) return;
      if (letter.roomId) this.enter(connected, letter.roomId);
      connected.line.sendText(letter.text);
    } else if ("message" in letter) this.rooms.hear(letter.roomId, letter.player, letter.message);
    else this.rooms.lose(letter.roomId, letter.player, letter.hasLeft);
  }

  close() {
    return this.post.close();
  }
}
