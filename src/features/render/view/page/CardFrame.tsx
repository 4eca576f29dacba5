import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { AppLogger } from "../../../../core/AppLogger";
import { useAtomValue } from "../../../../core/state/atom";
import { mediaStoreProvider } from "../../../../core/state/services";
import { isInert } from "../../../../core/ui/inertProps";
import { useNavigator } from "../../../../core/ui/navigator/navigatorProvider";
import { readMedia } from "../media/mediaUrls";
import { blockedScriptsProvider } from "./BlockedScripts";
import type { CardPage } from "./buildCardPage";
import { frameWatchdogProvider } from "./FrameWatchdog";
import { keepFocusFrom } from "./keepFocusFrom";
import { MessageRateLimit } from "./MessageRateLimit";

export interface CardFrameProps {
  page: CardPage;
  title: string;
  /** The numbers of the sound buttons that are playing. */
  playing: readonly number[];
  onTap?: () => void;
  onTyped?: (text: string) => void;
  onCheck?: () => void;
  onPlay?: (index: number) => void;
  onLink?: (address: string) => void;
  onHeight?: (height: number) => void;
  /** Called when a script has navigated the frame away, so that the browser shows an error page in it. */
  onLost?: () => void;
}

/** Messages that any script of the card can send. */
type FrameMessage =
  | { type: "ready" | "pong" | "step" }
  | { type: "media"; names: unknown }
  | { type: "typed"; text: unknown }
  | { type: "height"; height: unknown };

/** The learner's input. It arrives through a port that the card's scripts cannot access. */
type InputMessage =
  | { type: "tap" | "check" }
  | { type: "link"; address: string }
  | { type: "play"; index: number }
  | { type: "key"; key: string }
  | { type: "pointer"; name: string; x: number; y: number };

/** How many entries a card may add to the browser's history. Each costs one press of the back button. */
const maxSteps = 5;

/** How many files a card may request. Each is read and transferred, even the smallest. */
const maxFiles = 1000;

/**
 * Shows a card as a page with its scripts, in a sandboxed frame. The frame has no origin, so it cannot reach
 * the app, its storage or the network. App and frame exchange messages, which also transfer the card's
 * pictures. Use the page's HTML as `key`: another page in the same frame would add a history entry, which
 * costs one press of the back button.
 */
export function CardFrame({ page, title, playing, ...on }: CardFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [isReady, setReady] = useState(false);
  const hasLoaded = useRef(false);
  const mediaStore = useAtomValue(mediaStoreProvider);
  const blocked = useAtomValue(blockedScriptsProvider);
  const watchdog = useAtomValue(frameWatchdogProvider);
  const navigator = useNavigator();
  const rateLimit = useRef(new MessageRateLimit());
  const steps = useRef(0);
  const answered = useScriptsWatch(page, () => post(frame.current, { type: "ping" }));

  const asked = useRef(0);
  const sendMedia = async (names: readonly unknown[]) => {
    const wanted = names.slice(0, maxFiles - asked.current).map(String);
    asked.current += wanted.length;
    const read = async (name: string) => [name, await readMedia(mediaStore, name)] as const;
    try {
      post(frame.current, { type: "media", files: await Promise.all(wanted.map(read)) });
    } catch (error) {
      AppLogger.warning("[CardFrame] The card's files cannot be read", error);
    }
  };

  /** Whether this is the current card. Its neighbours and its other side have frames, too. */
  const isCurrentCard = () => frame.current !== null && !isInert(frame.current);
  const handleInput = ({ data }: MessageEvent<InputMessage>) => {
    if (!isCurrentCard()) return;
    if (data.type === "tap") on.onTap?.();
    if (data.type === "check") on.onCheck?.();
    if (data.type === "link") on.onLink?.(data.address);
    if (data.type === "play") on.onPlay?.(data.index);
    if (data.type === "pointer") frame.current?.dispatchEvent(pointerEvent(data));
    if (data.type === "key")
      frame.current?.dispatchEvent(new KeyboardEvent("keydown", { key: data.key, bubbles: true }));
  };
  const latestHandler = useRef(handleInput);
  latestHandler.current = handleInput;

  useEffect(() => {
    const listen = (event: MessageEvent<FrameMessage | null>) => {
      if (!frame.current || event.source !== frame.current.contentWindow) return;
      watchdog.heard();
      // Reading `data` deserializes the message, so this measures how large it is.
      const begun = performance.now();
      const { data } = event;
      if (rateLimit.current.isExceeded(performance.now() - begun, begun)) return blocked.block(page.scripts);
      if (typeof data !== "object" || !data) return;
      if (data.type === "ready" && !isReady) {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = (event) => latestHandler.current(event);
        frame.current.contentWindow?.postMessage({ type: "hand" }, "*", [port2]);
        setReady(true);
        void sendMedia(page.mediaNames);
      }
      if (data.type === "pong") answered();
      if (data.type === "step") {
        steps.current += 1;
        if (steps.current !== maxSteps) return;
        blocked.block(page.scripts);
        // By then the frame is gone, and its last history entries have arrived.
        setTimeout(() => navigator.restoreHistory(), 200);
      }
      if (data.type === "media" && Array.isArray(data.names)) void sendMedia(data.names);
      if (data.type === "height" && Number.isFinite(data.height)) on.onHeight?.(Number(data.height));
      if (data.type === "typed" && typeof data.text === "string" && isCurrentCard())
        on.onTyped?.(data.text.slice(0, 10_000));
    };
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  });
  useEffect(() => keepFocusFrom(frame.current!, () => blocked.block(page.scripts)), [page, blocked]);

  const indexes = JSON.stringify(playing);
  useEffect(() => {
    if (isReady) post(frame.current, { type: "playing", indexes: JSON.parse(indexes) });
  }, [isReady, indexes]);

  return (
    <iframe
      ref={frame}
      title={title}
      sandbox="allow-scripts"
      srcDoc={page.html}
      onLoad={() => {
        if (hasLoaded.current) on.onLost?.();
        hasLoaded.current = true;
      }}
      className="block size-full border-0"
    />
  );
}

/** Reports the state of a page's scripts to `BlockedScripts`. Call the result when a ping is answered. */
function useScriptsWatch({ scripts }: CardPage, ping: () => void): () => void {
  const blocked = useAtomValue(blockedScriptsProvider);
  const watchdog = useAtomValue(frameWatchdogProvider);
  const latestPing = useRef(ping);
  latestPing.current = ping;
  const started = useRef<ReturnType<typeof blocked.starting>>(undefined);
  useLayoutEffect(() => {
    if (!scripts) return;
    const start = blocked.starting(scripts);
    started.current = start;
    const endWatch = watchdog.watch(() => latestPing.current());
    // If the page can still be hidden, its scripts do not block it. After that, the app may be closed.
    const hide = () => document.hidden && start.ends();
    document.addEventListener("visibilitychange", hide);
    return () => {
      endWatch();
      document.removeEventListener("visibilitychange", hide);
      started.current = undefined;
      start.ends();
    };
  }, [scripts, blocked, watchdog]);
  return () => {
    if (!document.hidden) started.current?.answers();
  };
}

/** The frame has no origin that could be named as the target. */
const post = (frame: HTMLIFrameElement | null, message: unknown) =>
  frame?.contentWindow?.postMessage(message, "*");

/** Repeats a drag in the frame as a pointer event of the app, so that the card follows the finger. */
function pointerEvent({ name, x, y }: Extract<InputMessage, { type: "pointer" }>): Event {
  return new PointerEvent(name, { bubbles: true, isPrimary: true, clientX: x, clientY: y });
}
