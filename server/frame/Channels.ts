import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import * as v from "valibot";
import { type WebSocket, WebSocketServer } from "ws";
import {
  type Channel,
  closeCodes,
  type MessageOf,
  type Messages,
  pulse,
  readMessage,
  type SentMessage,
} from "../../src/core/net/contract/channel";
import { apiBase } from "../../src/core/net/contract/endpoint";
import { signedIn, whoAsks, workFor } from "../turns/whoAsks";
import type { AccountId, SignedIn } from "./Api";
import { serverLog } from "./serverLog";

/** The server's end of one open channel. */
export interface Line<FromServer extends Messages = Messages> {
  send(message: SentMessage<FromServer>): void;
  /** For what several are told: the text of a message, made once. */
  sendText(text: string): void;
  close(): void;
}

interface Listener<FromApp extends Messages> {
  hear(message: MessageOf<FromApp>): void;
  /** Once, at the end. `hasLeft` tells whoever went from those whose network did. */
  ended(how: { hasLeft: boolean }): void;
}

export interface ChannelHandler<Asked extends Channel, Who extends SignedIn> {
  /** Who it is, by what stands in the address. Nobody is let in without being somebody. */
  admit(query: v.InferOutput<Asked["query"]>): Promise<Who | undefined>;
  open(line: Line<Asked["fromServer"]>, who: Who): Listener<Asked["fromApp"]>;
}

/** An account with all that it has open here. */
interface Party {
  /** The oldest first. */
  readonly sockets: Set<WebSocket>;
  /** How many messages it may send now. */
  allowance: number;
  countedAt: number;
}

const longestMessage = 16 * 1024;
/** Of an account. A quick finger sends three a second. Whoever sends more than these is none. */
const messages = { atOnce: 60, perSecond: 20 };
/** Of an account: a few devices, and connections that broke a moment ago. The oldest gives way to a new one. */
const mostSockets = 10;
const missedPulses = 3;
/** A channel may outlive its login by so much. */
const loginHoldsMs = 60_000;

/** The channels that are open in this process, on the server's own port. */
export class Channels {
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: longestMessage });
  private readonly handlers = new Map<
    string,
    { asked: Channel; handler: ChannelHandler<Channel, SignedIn> }
  >();
  private readonly open = new Set<WebSocket>();
  private readonly parties = new Map<AccountId, Party>();
  private isStopped = false;

  constructor(
    private readonly now: () => number,
    /** Opens the database. */
    private readonly prepare: () => Promise<void> = async () => {},
    /** Whether the phone is still signed in. */
    private readonly isOpen: (login: SignedIn) => Promise<boolean> = async () => true,
  ) {}

  answer<Asked extends Channel, Who extends SignedIn>(asked: Asked, handler: ChannelHandler<Asked, Who>) {
    const known = { asked, handler: handler as unknown as ChannelHandler<Channel, SignedIn> };
    this.handlers.set(apiBase + asked.path, known);
  }

  /** For the `upgrade` of an HTTP server. */
  readonly upgrade = async (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    const refuse = (status: string) => socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`);
    // Whoever asks may be gone before the answer.
    const ignore = () => {};
    socket.on("error", ignore);
    const address = request.url ?? "";
    if (!URL.canParse(address, "http://here")) return refuse("400 Bad Request");
    try {
      const { pathname, searchParams } = new URL(address, "http://here");
      const known = this.handlers.get(pathname);
      if (!known) return refuse("404 Not Found");
      await this.prepare();
      const query = v.safeParse(known.asked.query, Object.fromEntries(searchParams));
      const who = query.success && !this.isStopped ? await known.handler.admit(query.output) : undefined;
      if (who === undefined) return refuse("401 Unauthorized");
      this.sockets.handleUpgrade(request, socket, head, (opened) => {
        socket.off("error", ignore);
        this.hold(opened, known, who);
      });
    } catch (error) {
      serverLog.error("A channel could not be opened", error);
      refuse("503 Service Unavailable");
    }
  };

  private hold(
    socket: WebSocket,
    { asked, handler }: { asked: Channel; handler: ChannelHandler<Channel, SignedIn> },
    who: SignedIn,
  ) {
    if (this.isStopped) return socket.terminate();
    this.open.add(socket);
    const party = this.partyOf(who);
    party.sockets.add(socket);
    const [oldest] = party.sockets;
    if (party.sockets.size > mostSockets) oldest!.terminate();
    let silentFor = 0;
    let lookedAt = this.now();
    // Each by its own clock: thousands at the same moment would hold up everybody's answers.
    const beat = setInterval(() => {
      silentFor += 1;
      if (silentFor > missedPulses) return socket.terminate();
      socket.ping();
      socket.send(pulse.text);
      if (this.now() - lookedAt < loginHoldsMs) return;
      lookedAt = this.now();
      this.isOpen(who).then(
        (isOpen) => isOpen || socket.terminate(),
        () => {},
      );
    }, pulse.everyMs);

    const sendText = (text: string) => {
      if (socket.readyState === socket.OPEN) socket.send(text);
    };
    const line: Line = {
      send: (message) => sendText(JSON.stringify(message)),
      sendText,
      close: () => socket.close(1000),
    };
    // What they say arrives outside of any request. It is still their turn that it takes.
    const asker = signedIn(whoAsks(), who.accountId);
    const listener = workFor(asker, () => handler.open(line, who));

    socket.on("message", (content, isBinary) => {
      if (!this.maySpeak(socket, party)) return;
      const message = isBinary ? undefined : readMessage(asked.fromApp, String(content));
      if (!message) return;
      try {
        workFor(asker, () => listener.hear(message));
      } catch (error) {
        serverLog.error(`${asked.path} ${message.action} failed`, error);
      }
    });
    // Browsers send one when they are asked. A million a second would hold up everybody.
    socket.on("pong", () => {
      if (this.maySpeak(socket, party)) silentFor = 0;
    });
    // A message that is too long, or no message at all: the socket closes itself.
    socket.on("error", () => {});
    socket.on("close", (code) => {
      this.open.delete(socket);
      party.sockets.delete(socket);
      if (party.sockets.size === 0) this.parties.delete(who.accountId);
      clearInterval(beat);
      workFor(asker, () => listener.ended({ hasLeft: code === closeCodes.left }));
    });
  }

  private partyOf({ accountId }: SignedIn): Party {
    const known = this.parties.get(accountId);
    if (known) return known;
    const party: Party = { sockets: new Set(), allowance: messages.atOnce, countedAt: this.now() };
    this.parties.set(accountId, party);
    return party;
  }

  /** Leaves whoever sends too much. */
  private maySpeak(socket: WebSocket, party: Party): boolean {
    const now = this.now();
    const earned = ((now - party.countedAt) / 1000) * messages.perSecond;
    party.allowance = Math.min(messages.atOnce, party.allowance + earned);
    party.countedAt = now;
    const isAllowed = party.allowance >= 1;
    if (isAllowed) party.allowance -= 1;
    else socket.terminate();
    return isAllowed;
  }

  /** Says goodbye to everybody: an open channel would hold up the end of the process. */
  async stop() {
    this.isStopped = true;
    const closing = [...this.open].map(
      (socket) => new Promise((resolve) => socket.once("close", resolve).close(1001)),
    );
    const patience = setTimeout(() => {
      for (const socket of this.open) socket.terminate();
    }, 1000);
    await Promise.all(closing);
    clearTimeout(patience);
  }
}
