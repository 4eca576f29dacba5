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
  /** The room that the player was sent to. */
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

  add(line: Pick<Line, "sendText">): Place {
    this.count += 1;
    this.connected.set(this.count, { line });
    return { process: this.process, connection: this.count };
  }

  /** The connection is gone: the room that it was in hears of it. */
  remove(player: Player, hasLeft: boolean) {
    const roomId = this.connected.get(player.place.connection)?.roomId;
    this.connected.delete(player.place.connection);
    if (roomId) this.toRoom({ to: "room", roomId, player, hasLeft });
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
    const letter = { to: "room", roomId, player, message } as const;
    if (message.action === "join_room" && connected) {
      connected.roomId = roomId;
      const process = processOf(roomId);
      // Where that process is gone, its rooms are too, and this one says so.
      if (process !== this.process && !(await this.post.isThere(process))) return this.read(letter);
    }
    this.toRoom(letter);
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
      if (letter.roomId) connected.roomId = letter.roomId;
      connected.line.sendText(letter.text);
    } else if ("message" in letter) this.rooms.hear(letter.roomId, letter.player, letter.message);
    else this.rooms.lose(letter.roomId, letter.player, letter.hasLeft);
  }

  close() {
    return this.post.close();
  }
}
