import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import * as v from "valibot";
import { type WebSocket, WebSocketServer } from "ws";
import {
  type Channel,
  closeCodes,
  heartbeat,
  type MessageOf,
  type Messages,
  readMessage,
  type SentMessage,
} from "../../src/core/net/contract/channel";
import { apiBase } from "../../src/core/net/contract/endpoint";
import { accountCaller, currentCaller, runAsCaller } from "../queue/currentCaller";
import type { AccountId, SignedIn } from "./Api";
import { serverLog } from "./serverLog";

/** The server's side of an open WebSocket. */
export interface ChannelConnection<FromServer extends Messages = Messages> {
  send(message: SentMessage<FromServer>): void;
  /** For broadcasts: sends a message that was serialized once for all. */
  sendText(text: string): void;
  close(): void;
}

interface Listener<FromApp extends Messages> {
  onMessage(message: MessageOf<FromApp>): void;
  /** Called once, when the connection is closed. `hasLeft` is false if the network failed. */
  onClose(how: { hasLeft: boolean }): void;
}

export interface ChannelHandler<Kind extends Channel, Client extends SignedIn> {
  /** Authenticates the client by the query of the address. Without a result, it gets a 401. */
  admit(query: v.InferOutput<Kind["query"]>): Promise<Client | undefined>;
  open(connection: ChannelConnection<Kind["fromServer"]>, client: Client): Listener<Kind["fromApp"]>;
}

/** The connections of one account to this process, and its rate limit. */
interface AccountSockets {
  /** Oldest first. */
  readonly sockets: Set<WebSocket>;
  /** Token bucket: how many messages the account may send now. */
  allowance: number;
  countedAt: number;
}

const maxMessageBytes = 16 * 1024;
/** Rate limit for each account, as a token bucket. Fast tapping sends three messages per second. */
const messageLimit = { burst: 60, perSecond: 20 };
/** Per account: some devices, and broken connections not noticed yet. A new one closes the oldest. */
const maxSockets = 10;
const maxMissedPulses = 3;
/** How often an open connection checks that its phone is still signed in. */
const loginCheckMs = 60_000;

/** The WebSocket server of this process, on the same port as HTTP. */
export class Channels {
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: maxMessageBytes });
  private readonly handlers = new Map<
    string,
    { channel: Channel; handler: ChannelHandler<Channel, SignedIn> }
  >();
  private readonly open = new Set<WebSocket>();
  private readonly accounts = new Map<AccountId, AccountSockets>();
  private isStopped = false;

  constructor(
    private readonly now: () => number,
    /** Opens the database and runs the migrations. */
    private readonly prepare: () => Promise<void> = async () => {},
    /** Whether the phone is still signed in. */
    private readonly isSignedIn: (login: SignedIn) => Promise<boolean> = async () => true,
  ) {}

  handle<Kind extends Channel, Client extends SignedIn>(
    channel: Kind,
    handler: ChannelHandler<Kind, Client>,
  ) {
    const route = { channel, handler: handler as unknown as ChannelHandler<Channel, SignedIn> };
    this.handlers.set(apiBase + channel.path, route);
  }

  /** Listener for the `upgrade` event of the HTTP server. */
  readonly upgrade = async (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    const refuse = (status: string) => socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`);
    // The client may disconnect at any time. An `error` event without a listener would end the process.
    const ignoreError = () => {};
    socket.on("error", ignoreError);
    const address = request.url ?? "";
    if (!URL.canParse(address, "http://here")) return refuse("400 Bad Request");
    try {
      const { pathname, searchParams } = new URL(address, "http://here");
      const route = this.handlers.get(pathname);
      if (!route) return refuse("404 Not Found");
      await this.prepare();
      const query = v.safeParse(route.channel.query, Object.fromEntries(searchParams));
      const client = query.success && !this.isStopped ? await route.handler.admit(query.output) : undefined;
      if (client === undefined) return refuse("401 Unauthorized");
      this.sockets.handleUpgrade(request, socket, head, (webSocket) => {
        socket.off("error", ignoreError);
        this.addSocket(webSocket, route, client);
      });
    } catch (error) {
      serverLog.error("A WebSocket connection could not be opened", error);
      refuse("503 Service Unavailable");
    }
  };

  private addSocket(
    socket: WebSocket,
    { channel, handler }: { channel: Channel; handler: ChannelHandler<Channel, SignedIn> },
    client: SignedIn,
  ) {
    if (this.isStopped) return socket.terminate();
    this.open.add(socket);
    const account = this.socketsOf(client);
    account.sockets.add(socket);
    const [oldest] = account.sockets;
    if (account.sockets.size > maxSockets) oldest!.terminate();
    let missedPulses = 0;
    let checkedAt = this.now();
    // Every socket has its own timer. Thousands of pings at the same moment would delay all responses.
    const heartbeatTimer = setInterval(() => {
      missedPulses += 1;
      if (missedPulses > maxMissedPulses) return socket.terminate();
      socket.ping();
      socket.send(heartbeat.text);
      if (this.now() - checkedAt < loginCheckMs) return;
      checkedAt = this.now();
      this.isSignedIn(client).then(
        (isSignedIn) => isSignedIn || socket.terminate(),
        () => {},
      );
    }, heartbeat.everyMs);

    const sendText = (text: string) => {
      if (socket.readyState === socket.OPEN) socket.send(text);
    };
    const connection: ChannelConnection = {
      send: (message) => sendText(JSON.stringify(message)),
      sendText,
      close: () => socket.close(1000),
    };
    // Messages arrive outside of any request context. Limits and queues must still count them for the sender.
    const caller = accountCaller(currentCaller(), client.accountId);
    const listener = runAsCaller(caller, () => handler.open(connection, client));

    socket.on("message", (content, isBinary) => {
      if (!this.countMessage(socket, account)) return;
      const message = isBinary ? undefined : readMessage(channel.fromApp, String(content));
      if (!message) return;
      try {
        runAsCaller(caller, () => listener.onMessage(message));
      } catch (error) {
        serverLog.error(`${channel.path} ${message.action} failed`, error);
      }
    });
    // Browsers send a pong only after a ping. Without a rate limit, a flood of pongs would block the process.
    socket.on("pong", () => {
      if (this.countMessage(socket, account)) missedPulses = 0;
    });
    // Emitted for oversized or malformed messages. `ws` closes the socket itself.
    socket.on("error", () => {});
    socket.on("close", (code) => {
      this.open.delete(socket);
      account.sockets.delete(socket);
      if (account.sockets.size === 0) this.accounts.delete(client.accountId);
      clearInterval(heartbeatTimer);
      runAsCaller(caller, () => listener.onClose({ hasLeft: code === closeCodes.left }));
    });
  }

  private socketsOf({ accountId }: SignedIn): AccountSockets {
    const existing = this.accounts.get(accountId);
    if (existing) return existing;
    const account: AccountSockets = {
      sockets: new Set(),
      allowance: messageLimit.burst,
      countedAt: this.now(),
    };
    this.accounts.set(accountId, account);
    return account;
  }

  /** Counts a message, and disconnects the client if its account exceeds the rate limit. */
  private countMessage(socket: WebSocket, account: AccountSockets): boolean {
    const now = this.now();
    const earned = ((now - account.countedAt) / 1000) * messageLimit.perSecond;
    account.allowance = Math.min(messageLimit.burst, account.allowance + earned);
    account.countedAt = now;
    const isAllowed = account.allowance >= 1;
    if (isAllowed) account.allowance -= 1;
    else socket.terminate();
    return isAllowed;
  }

  /** Closes all connections: open ones would delay the end of the process. */
  async stop() {
    this.isStopped = true;
    const closing = [...this.open].map(
      (socket) => new Promise((resolve) => socket.once("close", resolve).close(1001)),
    );
    const timeout = setTimeout(() => {
      for (const socket of this.open) socket.terminate();
    }, 1000);
    await Promise.all(closing);
    clearTimeout(timeout);
  }
}
