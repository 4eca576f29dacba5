import type * as v from "valibot";
import { AppLogger } from "../AppLogger";
import { ApiException, networkErrorCodes } from "./ApiException";
import {
  type Channel,
  closeCodes,
  heartbeat,
  type MessageOf,
  type Messages,
  readMessage,
  type SentMessage,
} from "./contract/channel";
import { apiBase } from "./contract/endpoint";
import { serverOrigin } from "./serverPaths";

/** The app's side of a WebSocket. */
export interface OpenChannel<FromApp extends Messages = Messages> {
  readonly isOpen: boolean;
  /** Returns false if the connection is closed. */
  send(message: SentMessage<FromApp>): boolean;
  /** Closes at once, without waiting for the server. No further callbacks follow. */
  close(): void;
}

interface ChannelOptions<Kind extends Channel> {
  readonly query: v.InferInput<Kind["query"]>;
  onMessage(message: MessageOf<Kind["fromServer"]>): void;
  /** The connection has broken, or the server has closed it. Not called after `close`. */
  onLost(): void;
  /** Closes the connection, even while it is still opening. */
  readonly signal?: AbortSignal;
  readonly origin?: string;
  readonly WebSocket?: typeof globalThis.WebSocket;
}

const connectTimeoutMs = 10_000;

const noConnection = () =>
  new ApiException(networkErrorCodes.noConnection, {
    zh: "网络连接失败，请检查网络",
    en: "No connection to the server. Please check your network.",
  });

/** Opens a WebSocket, or rejects with an `ApiException`. Its URL must not be logged: it contains a ticket. */
export function openChannel<Kind extends Channel>(
  channel: Kind,
  {
    query,
    onMessage,
    onLost,
    signal,
    origin = serverOrigin,
    WebSocket = globalThis.WebSocket,
  }: ChannelOptions<Kind>,
): Promise<OpenChannel<Kind["fromApp"]>> {
  return new Promise((resolve, reject) => {
    const search = new URLSearchParams(query as Record<string, string>);
    const socket = new WebSocket(`${origin.replace(/^http/, "ws")}${apiBase}${channel.path}?${search}`);
    let state: "opening" | "open" | "closed" = "opening";
    let timer: ReturnType<typeof setTimeout>;

    /** Ends the connection and returns its previous state. */
    const end = (code: number) => {
      const previousState = state;
      state = "closed";
      clearTimeout(timer);
      signal?.removeEventListener("abort", close);
      globalThis.removeEventListener?.("offline", handleSilence);
      socket.close(code);
      if (previousState === "opening") reject(noConnection());
      return previousState;
    };
    const close = () => void end(closeCodes.left);
    const handleLoss = (code: number) => {
      if (state !== "closed" && end(code) === "open") onLost();
    };
    const handleClose = () => handleLoss(closeCodes.left);
    /** Called without a heartbeat or a network. Browsers notice a dead network only after a minute. */
    const handleSilence = () => handleLoss(closeCodes.silent);
    const restartTimer = (timeoutMs: number) => {
      clearTimeout(timer);
      timer = setTimeout(handleSilence, timeoutMs);
    };

    restartTimer(connectTimeoutMs);
    signal?.addEventListener("abort", close, { once: true });
    globalThis.addEventListener?.("offline", handleSilence);
    socket.addEventListener("open", () => {
      if (state !== "opening") return;
      state = "open";
      restartTimer(heartbeat.everyMs * 3);
      const isOpen = () => state === "open" && socket.readyState === socket.OPEN;
      resolve({
        get isOpen() {
          return isOpen();
        },
        send(message) {
          if (!isOpen()) return false;
          socket.send(JSON.stringify(message));
          return true;
        },
        close,
      });
    });
    socket.addEventListener("message", ({ data }) => {
      if (state !== "open") return;
      restartTimer(heartbeat.everyMs * 3);
      if (data === heartbeat.text) return;
      const message = readMessage(channel.fromServer, String(data));
      if (message) onMessage(message as MessageOf<Kind["fromServer"]>);
      else
        AppLogger.debug(`${channel.path}: a message of ${String(data).length} characters cannot be parsed`);
    });
    socket.addEventListener("error", handleClose);
    socket.addEventListener("close", handleClose);
    if (signal?.aborted) close();
  });
}
