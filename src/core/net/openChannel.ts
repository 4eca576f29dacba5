import type * as v from "valibot";
import { AppLogger } from "../AppLogger";
import { ApiException, wayCodes } from "./ApiException";
import {
  type Channel,
  closeCodes,
  type MessageOf,
  type Messages,
  pulse,
  readMessage,
  type SentMessage,
} from "./contract/channel";
import { apiBase } from "./contract/endpoint";
import { serverOrigin } from "./serverPaths";

/** The app's end of a channel. */
export interface OpenChannel<FromApp extends Messages = Messages> {
  readonly isOpen: boolean;
  /** False where it could not go out. */
  send(message: SentMessage<FromApp>): boolean;
  /** At once, without waiting for the other side. Nothing is heard afterwards. */
  close(): void;
}

interface ChannelOptions<Asked extends Channel> {
  readonly query: v.InferInput<Asked["query"]>;
  hear(message: MessageOf<Asked["fromServer"]>): void;
  /** The connection has broken, or the server has closed it. Not called after `close`. */
  lost(): void;
  /** Nobody waits for it any more: it is closed, also while it opens. */
  readonly signal?: AbortSignal;
  readonly origin?: string;
  readonly WebSocket?: typeof globalThis.WebSocket;
}

const patienceMs = 10_000;

const noConnection = () =>
  new ApiException(wayCodes.noConnection, {
    zh: "网络连接失败，请检查网络",
    en: "No connection to the server. Please check your network.",
  });

/** Opens a channel to the server, or fails with an `ApiException`. Its address holds a ticket, so it is never written down. */
export function openChannel<Asked extends Channel>(
  asked: Asked,
  {
    query,
    hear,
    lost,
    signal,
    origin = serverOrigin,
    WebSocket = globalThis.WebSocket,
  }: ChannelOptions<Asked>,
): Promise<OpenChannel<Asked["fromApp"]>> {
  return new Promise((resolve, reject) => {
    const search = new URLSearchParams(query as Record<string, string>);
    const socket = new WebSocket(`${origin.replace(/^http/, "ws")}${apiBase}${asked.path}?${search}`);
    let state: "opening" | "open" | "over" = "opening";
    let silence: ReturnType<typeof setTimeout>;

    const end = (code: number) => {
      const before = state;
      state = "over";
      clearTimeout(silence);
      signal?.removeEventListener("abort", close);
      globalThis.removeEventListener?.("offline", breakOff);
      socket.close(code);
      if (before === "opening") reject(noConnection());
      return before;
    };
    const close = () => void end(closeCodes.left);
    /** A dead network says nothing. Waiting for the socket to notice takes a minute. */
    const breakOff = () => {
      if (state !== "over" && end(closeCodes.silent) === "open") lost();
    };
    const expectSound = (withinMs: number) => {
      clearTimeout(silence);
      silence = setTimeout(breakOff, withinMs);
    };

    expectSound(patienceMs);
    signal?.addEventListener("abort", close, { once: true });
    globalThis.addEventListener?.("offline", breakOff);
    socket.addEventListener("open", () => {
      if (state !== "opening") return;
      state = "open";
      expectSound(pulse.everyMs * 3);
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
      expectSound(pulse.everyMs * 3);
      if (data === pulse.text) return;
      const message = readMessage(asked.fromServer, String(data));
      if (message) hear(message as MessageOf<Asked["fromServer"]>);
      else AppLogger.debug(`${asked.path}: a message of ${String(data).length} letters cannot be read`);
    });
    const broken = () => {
      if (state !== "over" && end(closeCodes.left) === "open") lost();
    };
    socket.addEventListener("error", broken);
    socket.addEventListener("close", broken);
    if (signal?.aborted) close();
  });
}
