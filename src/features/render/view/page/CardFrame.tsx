import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { AppLogger } from "../../../../core/AppLogger";
import { useAtomValue } from "../../../../core/state/atom";
import { mediaStoreProvider } from "../../../../core/state/services";
import { isInert } from "../../../../core/ui/inertProps";
import { useNavigator } from "../../../../core/ui/navigator/navigatorProvider";
import { readMedia } from "../media/mediaUrls";
import { blockedScriptsProvider, type ScriptsRun } from "./BlockedScripts";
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
  const hasLoaded = useRef(false);
  const [isReady, setReady] = useState(false);
  const requestedFiles = useRef(0);
  const historySteps = useRef(0);
  const rateLimit = useRef(new MessageRateLimit());
  /** When the learner last touched this page. */
  const touchedAt = useRef(Number.NEGATIVE_INFINITY);
  const mediaStore = useAtomValue(mediaStoreProvider);
  const blocked = useAtomValue(blockedScriptsProvider);
  const watchdog = useAtomValue(frameWatchdogProvider);
  const navigator = useNavigator();
  const confirmReply = useScriptsWatch(page, () => post(frame.current, { type: "ping" }));

  const sendMedia = async (names: readonly unknown[]) => {
    const references = names.slice(0, maxFiles - requestedFiles.current).map(String);
    requestedFiles.current += references.length;
    const read = async (reference: string) => [reference, await readMedia(mediaStore, reference)] as const;
    try {
      post(frame.current, { type: "media", files: await Promise.all(references.map(read)) });
    } catch (error) {
      AppLogger.warning("[CardFrame] The card's files cannot be read", error);
    }
  };

  /** Whether this is the current card. Its neighbours and its other side have frames, too. */
  const isCurrentCard = () => frame.current !== null && !isInert(frame.current);

  const handleInput = useEffectEvent((input: InputMessage) => {
    touchedAt.current = performance.now();
    if (!isCurrentCard()) return;
    switch (input.type) {
      case "tap":
        return on.onTap?.();
      case "check":
        return on.onCheck?.();
      case "link":
        return on.onLink?.(input.address);
      case "play":
        return on.onPlay?.(input.index);
      case "pointer":
        frame.current?.dispatchEvent(pointerEvent(input));
        return;
      case "key":
        frame.current?.dispatchEvent(new KeyboardEvent("keydown", { key: input.key, bubbles: true }));
    }
  });

  /** Gives the page a port for the learner's input, and the files that it needs. */
  const setUpPage = () => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = ({ data }) => handleInput(data);
    post(frame.current, { type: "hand" }, [port2]);
    setReady(true);
    void sendMedia(page.mediaNames);
  };

  const countHistoryStep = () => {
    historySteps.current += 1;
    if (historySteps.current !== maxSteps) return;
    blocked.block(page.scripts);
    // By then the frame is gone, and its last history entries have arrived.
    setTimeout(() => navigator.restoreHistory(), 200);
  };

  const handleMessage = (message: FrameMessage) => {
    switch (message.type) {
      case "ready":
        if (!isReady) setUpPage();
        return;
      case "pong":
        return confirmReply();
      case "step":
        return countHistoryStep();
      case "media":
        if (Array.isArray(message.names)) void sendMedia(message.names);
        return;
      case "height":
        if (Number.isFinite(message.height)) on.onHeight?.(Number(message.height));
        return;
      case "typed":
        if (typeof message.text === "string" && isCurrentCard()) on.onTyped?.(message.text.slice(0, 10_000));
    }
  };

  const receive = useEffectEvent((event: MessageEvent<FrameMessage | null>) => {
    if (!frame.current || event.source !== frame.current.contentWindow) return;
    watchdog.reset();
    // Reading `data` deserializes the message, so this measures how large it is.
    const start = performance.now();
    const message = event.data;
    if (rateLimit.current.isExceeded(performance.now() - start, start)) blocked.block(page.scripts);
    else if (typeof message === "object" && message) handleMessage(message);
  });
  /** While the editor covers the card, nothing listens to its page, which may have loaded by then. */
  const catchUp = useEffectEvent(() => {
    if (hasLoaded.current && !isReady) setUpPage();
  });
  // `useEffect` runs later. On a busy phone, the page may be ready before that. Without an answer, it shows
  // no pictures and ignores all touches.
  useLayoutEffect(() => {
    const listen = (event: MessageEvent) => receive(event);
    window.addEventListener("message", listen);
    catchUp();
    return () => window.removeEventListener("message", listen);
  }, []);

  useEffect(
    () =>
      keepFocusFrom(frame.current!, () => {
        // A tap also gives the page the focus, sometimes only after the card has turned.
        if (performance.now() - touchedAt.current > 1000) blocked.block(page.scripts);
      }),
    [page, blocked],
  );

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
  const latestPing = useEffectEvent(ping);
  const run = useRef<ScriptsRun>(undefined);
  useLayoutEffect(() => {
    if (!scripts) return;
    const started = blocked.addRun(scripts);
    run.current = started;
    const endWatch = watchdog.watch(() => latestPing());
    // If the page can still be hidden, its scripts do not block it. After that, the app may be closed.
    const endIfHidden = () => document.hidden && started.end();
    document.addEventListener("visibilitychange", endIfHidden);
    return () => {
      endWatch();
      document.removeEventListener("visibilitychange", endIfHidden);
      run.current = undefined;
      started.end();
    };
  }, [scripts, blocked, watchdog]);
  return () => {
    if (!document.hidden) run.current?.confirmReply();
  };
}

/** The frame has no origin that could be named as the target. */
const post = (frame: HTMLIFrameElement | null, message: unknown, ports: MessagePort[] = []) =>
  frame?.contentWindow?.postMessage(message, "*", ports);

/** Repeats a drag in the frame as a pointer event of the app, so that the card follows the finger. */
function pointerEvent({ name, x, y }: Extract<InputMessage, { type: "pointer" }>): Event {
  return new PointerEvent(name, { bubbles: true, isPrimary: true, clientX: x, clientY: y });
}
