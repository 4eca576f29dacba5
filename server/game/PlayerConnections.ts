import type { Language } from "../../src/core/text/Text";
import type { AccountId } from "../core/Api";
import type { ChannelConnection } from "../core/Channels";
import { type MessageBus, openMessageBus } from "../database/openMessageBus";
import type { FromApp, FromServer } from "./room/GameRoom";

/** Where a player's WebSocket is: the process, and the connection's number in it. */
export interface ConnectionAddress {
  readonly process: string;
  readonly connection: number;
}

export interface Player {
  readonly accountId: AccountId;
  readonly language: Language;
  readonly place: ConnectionAddress;
}

/** Events for a room. Its players may be connected to this process or to another one. */
export interface RoomEvents {
  handleMessage(roomId: string, player: Player, message: FromApp): void;
  /** The process of this room has ended. */
  handleMissingRoom(roomId: string, player: Player): void;
  /** The player's connection has ended, or they have entered another room. */
  handleDisconnect(roomId: string, player: Player, hasLeft: boolean): void;
}

type BusMessage =
  | { readonly to: "player"; readonly connection: number; readonly text: string; readonly roomId?: string }
  | { readonly to: "room"; readonly roomId: string; readonly player: Player; readonly message: FromApp }
  | { readonly to: "room"; readonly roomId: string; readonly player: Player; readonly hasLeft: boolean };

const processOf = (roomId: string) => roomId.split(".")[0] ?? "";

interface Connection {
  readonly channel: Pick<ChannelConnection, "sendText">;
  readonly player: Player;
  /** The room that receives this player's messages. */
  roomId?: string;
}

/**
 * Passes messages between players and rooms. A room lives in one process, whose address its id begins with.
 * Its players may be connected to other processes.
 */
export class PlayerConnections {
  private readonly connections = new Map<number, Connection>();
  private readonly bus: MessageBus;
  private lastNumber = 0;

  constructor(
    databaseUrl: string | undefined,
    private readonly rooms: RoomEvents,
  ) {
    this.bus = openMessageBus(databaseUrl, (busMessage) => this.handle(busMessage as BusMessage));
  }

  get process() {
    return this.bus.address;
  }

  add(channel: Pick<ChannelConnection, "sendText">, login: Pick<Player, "accountId" | "language">): Player {
    this.lastNumber += 1;
    const player = { ...login, place: { process: this.process, connection: this.lastNumber } };
    this.connections.set(this.lastNumber, { channel, player });
    return player;
  }

  /** Removes a closed connection and informs its room. */
  remove(player: Player, hasLeft: boolean) {
    const roomId = this.connections.get(player.place.connection)?.roomId;
    this.connections.delete(player.place.connection);
    if (roomId) this.sendToRoom({ to: "room", roomId, player, hasLeft });
  }

  /** The other processes with rooms in which players of this process play. */
  get processesOfRooms(): ReadonlySet<string> {
    const all = [...this.connections.values()].flatMap(({ roomId }) => (roomId ? [processOf(roomId)] : []));
    return new Set(all.filter((process) => process !== this.process));
  }

  /** Informs players who are connected here that their room has ended with its process. */
  handleLostProcess(process: string) {
    for (const { player, roomId } of this.connections.values())
      if (roomId && processOf(roomId) === process) this.rooms.handleMissingRoom(roomId, player);
  }

  get isAlone() {
    return this.bus.isAlone;
  }

  isRunning(process: string) {
    return this.bus.isRunning(process);
  }

  send(place: ConnectionAddress, message: FromServer, roomId?: string) {
    this.sendText(place, JSON.stringify(message), roomId);
  }

  /** If `roomId` is given, the player enters that room. */
  sendText({ process, connection }: ConnectionAddress, text: string, roomId?: string) {
    const busMessage = { to: "player", connection, text, roomId } as const;
    if (process === this.process) this.handle(busMessage);
    else this.bus.send(process, busMessage);
  }

  async receive(player: Player, roomId: string, message: FromApp) {
    const connection = this.connections.get(player.place.connection);
    if (!connection) return;
    if (message.action === "join_room") {
      this.enter(connection, roomId);
      const process = processOf(roomId);
      if (process !== this.process && !(await this.bus.isRunning(process)))
        return this.rooms.handleMissingRoom(roomId, player);
    }
    if (connection.roomId === roomId) this.sendToRoom({ to: "room", roomId, player, message });
  }

  /** Entering a room means leaving the one before. */
  private enter(connection: Connection, roomId: string) {
    const previousRoomId = connection.roomId;
    connection.roomId = roomId;
    if (previousRoomId && previousRoomId !== roomId)
      this.sendToRoom({ to: "room", roomId: previousRoomId, player: connection.player, hasLeft: true });
  }

  private sendToRoom(busMessage: Extract<BusMessage, { to: "room" }>) {
    const process = processOf(busMessage.roomId);
    if (process === this.process) this.handle(busMessage);
    else this.bus.send(process, busMessage);
  }

  private handle(busMessage: BusMessage) {
    if (busMessage.to === "player") {
      const connection = this.connections.get(busMessage.connection);
      if (!connection) return;
      if (busMessage.roomId) this.enter(connection, busMessage.roomId);
      connection.channel.sendText(busMessage.text);
    } else if ("message" in busMessage)
      this.rooms.handleMessage(busMessage.roomId, busMessage.player, busMessage.message);
    else this.rooms.handleDisconnect(busMessage.roomId, busMessage.player, busMessage.hasLeft);
  }

  close() {
    return this.bus.close();
  }
}
