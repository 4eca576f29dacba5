import { AppLogger } from "../../../core/AppLogger";
import type { SentMessage } from "../../../core/net/contract/channel";
import { type GameMessage, gameChannel } from "../../../core/net/contract/game";
import { gameTimes } from "../../../core/net/contract/gameTimes";
import type { OpenChannel, openChannel } from "../../../core/net/openChannel";

export type GameWsConnectionState = "idle" | "connecting" | "connected" | "reconnecting" | "lost";

const maxRetryDelayMs = 4000;

interface Options {
  uid: number;
  open: typeof openChannel;
  /** Each ticket opens one connection. */
  fetchTicket(): Promise<string>;
  now(): number;
  onState(state: GameWsConnectionState): void;
  /** Called after each connection, also after a reconnection. */
  onConnected(): void;
  onMessage(message: GameMessage): void;
}

type AppMessages = typeof gameChannel.fromApp;

/** The WebSocket of one match. If it is lost, it reconnects with backoff while the server keeps the seat. */
export class GameWsService {
  private channel: OpenChannel<AppMessages> | undefined;
  /** Aborts the current connection, even while it is opening. There is never more than one. */
  private latest = new AbortController();
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
  private failures = 0;
  private lostAt: number | undefined;

  constructor(private readonly options: Options) {}

  /** Opens the first connection. Rejects if that fails: only a lost connection is retried. */
  async connect(): Promise<void> {
    this.options.onState("connecting");
    await this.open();
  }

  /** Returns whether the message could be sent. */
  send(message: SentMessage<AppMessages>): boolean {
    const isSent = this.channel?.send(message) ?? false;
    AppLogger.debug(`[GameWS] ${message.action}${isSent ? "" : " could not be sent"}`);
    return isSent;
  }

  disconnect() {
    this.dropChannel();
    this.stopWaiting();
    this.options.onState("idle");
  }

  private async open() {
    this.dropChannel();
    const { signal } = this.latest;
    const ticket = await this.options.fetchTicket();
    if (signal.aborted) return;
    const channel = await this.options.open(gameChannel, {
      query: { uid: String(this.options.uid), ticket },
      onMessage: (message) => !signal.aborted && this.options.onMessage(message),
      onLost: () => !signal.aborted && this.retry(),
      signal,
    });
    if (signal.aborted) {
      channel.close();
      return;
    }
    this.channel = channel;
    this.failures = 0;
    this.lostAt = undefined;
    this.options.onState("connected");
    this.options.onConnected();
  }

  private dropChannel() {
    this.channel = undefined;
    this.latest.abort();
    this.latest = new AbortController();
  }

  private retry() {
    this.dropChannel();
    this.lostAt ??= this.options.now();
    const pause = Math.min(1000 * 2 ** this.failures, maxRetryDelayMs);
    if (this.options.now() + pause - this.lostAt > gameTimes.seat * 1000) {
      this.options.onState("lost");
      return;
    }
    this.failures += 1;
    AppLogger.info(`[GameWS] No connection; attempt ${this.failures} in ${pause} ms`);
    this.options.onState("reconnecting");
    this.retryTimer = setTimeout(this.tryAgain, pause);
    globalThis.addEventListener?.("online", this.tryAgain);
  }

  private readonly tryAgain = () => {
    this.stopWaiting();
    const attempt = this.open();
    const { signal } = this.latest;
    attempt.catch(() => !signal.aborted && this.retry());
  };

  private stopWaiting() {
    clearTimeout(this.retryTimer);
    globalThis.removeEventListener?.("online", this.tryAgain);
  }
}
