import { AppLogger } from "../../../core/AppLogger";
import type { SentMessage } from "../../../core/net/contract/channel";
import { type GameMessage, gameChannel } from "../../../core/net/contract/game";
import { gameTimes } from "../../../core/net/contract/gameTimes";
import type { OpenChannel, openChannel } from "../../../core/net/openChannel";

export type GameWsConnectionState = "idle" | "connecting" | "connected" | "reconnecting" | "lost";

const longestPauseMs = 4000;

interface Ground {
  uid: number;
  open: typeof openChannel;
  /** Good for one connection. */
  fetchTicket(): Promise<string>;
  now(): number;
  onState(state: GameWsConnectionState): void;
  /** Each time anew: whoever waits for something has to say so again. */
  onConnected(): void;
  onMessage(message: GameMessage): void;
}

type AppMessages = typeof gameChannel.fromApp;

/** The connection of one game. It comes back by itself after a drop, until it is closed. */
export class GameWsService {
  private channel: OpenChannel<AppMessages> | undefined;
  /** Ends the newest connection, also while it opens. There is never a second one. */
  private latest = new AbortController();
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
  private failures = 0;
  private lostAt: number | undefined;

  constructor(private readonly ground: Ground) {}

  /** Fails where there is no connection at once: nobody has waited for anything yet. */
  async connect(): Promise<void> {
    this.ground.onState("connecting");
    await this.open();
  }

  /** False where it could not go out. */
  send(message: SentMessage<AppMessages>): boolean {
    const isSent = this.channel?.send(message) ?? false;
    AppLogger.debug(`[GameWS] ${message.action}${isSent ? "" : " could not be sent"}`);
    return isSent;
  }

  disconnect() {
    this.dropChannel();
    this.stopWaiting();
    this.ground.onState("idle");
  }

  private async open() {
    this.dropChannel();
    const { signal } = this.latest;
    const ticket = await this.ground.fetchTicket();
    if (signal.aborted) return;
    const channel = await this.ground.open(gameChannel, {
      query: { uid: String(this.ground.uid), ticket },
      hear: (message) => !signal.aborted && this.ground.onMessage(message),
      lost: () => !signal.aborted && this.retry(),
      signal,
    });
    if (signal.aborted) {
      channel.close();
      return;
    }
    this.channel = channel;
    this.failures = 0;
    this.lostAt = undefined;
    this.ground.onState("connected");
    this.ground.onConnected();
  }

  private dropChannel() {
    this.channel = undefined;
    this.latest.abort();
    this.latest = new AbortController();
  }

  private retry() {
    this.dropChannel();
    this.lostAt ??= this.ground.now();
    const pause = Math.min(1000 * 2 ** this.failures, longestPauseMs);
    if (this.ground.now() + pause - this.lostAt > gameTimes.seat * 1000) {
      this.ground.onState("lost");
      return;
    }
    this.failures += 1;
    AppLogger.info(`[GameWS] No connection; attempt ${this.failures} in ${pause} ms`);
    this.ground.onState("reconnecting");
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
