import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { AppLogger } from "../../../../../../core/AppLogger";
import { useAtomValue } from "../../../../../../core/state/atom";
import { mediaStoreProvider } from "../../../../../../core/state/services";
import { readMedia } from "../media/mediaUrls";
import type { CardPage } from "./buildCardPage";
import { stoppedScriptsProvider } from "./StoppedScripts";

export interface CardFrameProps {
  page: CardPage;
  title: string;
  /** The numbers of the sound buttons whose sound is heard now. */
  playing: readonly number[];
  onTap?: () => void;
  onTyped?: (text: string) => void;
  onCheck?: () => void;
  onPlay?: (index: number) => void;
  onLink?: (address: string) => void;
  onHeight?: (height: number) => void;
  /** A script of the deck has sent the page away: the browser shows an error in its place. */
  onLost?: () => void;
}

type FrameMessage =
  | { type: "ready" | "pong" | "tap" | "check" }
  | { type: "media"; names: unknown }
  | { type: "typed"; text: unknown }
  | { type: "link"; address: unknown }
  | { type: "play"; index: unknown }
  | { type: "height"; height: number }
  | { type: "key"; key: string }
  | { type: "pointer"; name: string; x: number; y: number };

/**
 * A card as a page of its own, scripts and all. It has no origin, so it cannot reach the app, its storage or the
 * network; the two talk by messages, and the pictures of the card are handed in.
 */
export function CardFrame({ page, title, playing, ...on }: CardFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [readyHtml, setReadyHtml] = useState<string>();
  const loadedHtml = useRef<string>(undefined);
  const mediaStore = useAtomValue(mediaStoreProvider);
  const isReady = readyHtml === page.html;
  const heard = useSilenceWatch(page, () => post(frame.current, { type: "ping" }));

  const sendMedia = async (names: readonly string[]) => {
    const read = async (name: string) => [name, await readMedia(mediaStore, name)] as const;
    try {
      post(frame.current, { type: "media", files: await Promise.all(names.map(read)) });
    } catch (error) {
      AppLogger.warning("[CardFrame] files of the card cannot be read", error);
    }
  };

  useEffect(() => {
    const listen = ({ source, data }: MessageEvent<FrameMessage | null>) => {
      if (!frame.current || source !== frame.current.contentWindow || typeof data !== "object") return;
      if (data?.type === "ready") {
        setReadyHtml(page.html);
        void sendMedia(page.mediaNames);
      }
      if (data?.type === "pong") heard();
      if (data?.type === "media" && Array.isArray(data.names)) sendMedia(data.names.map(String));
      if (data?.type === "height" && Number.isFinite(data.height)) on.onHeight?.(data.height);
      // What follows is for the card in hand. Its neighbours, and its other side, only wait.
      if (frame.current.closest("[inert]")) return;
      if (data?.type === "tap") on.onTap?.();
      if (data?.type === "check") on.onCheck?.();
      if (data?.type === "typed" && typeof data.text === "string") on.onTyped?.(data.text.slice(0, 10_000));
      if (data?.type === "link" && navigator.userActivation.isActive) on.onLink?.(String(data.address));
      if (data?.type === "play" && typeof data.index === "number") on.onPlay?.(data.index);
      if (data?.type === "pointer") frame.current.dispatchEvent(pointerEvent(data));
      if (data?.type === "key" && document.activeElement === frame.current) passOn(data.key, frame.current);
    };
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  });

  const indexes = JSON.stringify(playing);
  useEffect(() => {
    if (isReady) post(frame.current, { type: "playing", indexes: JSON.parse(indexes) });
  }, [isReady, indexes]);

  return (
    <iframe
      // A new page in the same frame would be a step in the browser's history, and take one from the back button.
      key={page.html}
      ref={frame}
      title={title}
      sandbox="allow-scripts"
      srcDoc={page.html}
      onLoad={() => {
        if (loadedHtml.current === page.html) on.onLost?.();
        loadedHtml.current = page.html;
      }}
      className="block size-full border-0"
    />
  );
}

const pingEveryMs = 1000;
const silentAfterPings = 8;

/** Notices a page whose scripts never come to an end. Call what it returns at every sign of life. */
function useSilenceWatch({ scripts }: CardPage, ping: () => void): () => void {
  const stopped = useAtomValue(stoppedScriptsProvider);
  const latestPing = useRef(ping);
  latestPing.current = ping;
  const unanswered = useRef(0);
  const answered = useRef(() => {});
  const heard = () => {
    unanswered.current = 0;
    answered.current();
  };
  useLayoutEffect(() => {
    if (!scripts) return;
    unanswered.current = 0;
    answered.current = stopped.starting(scripts);
    const timer = setInterval(() => {
      if (document.hidden) {
        unanswered.current = 0;
        return;
      }
      if (unanswered.current === silentAfterPings) stopped.silent(scripts);
      unanswered.current += 1;
      latestPing.current();
    }, pingEveryMs);
    // Whoever can be hidden is not held up; the app may be closed now, and that is nobody's fault.
    const hide = () => document.hidden && answered.current();
    document.addEventListener("visibilitychange", hide);
    return () => {
      clearInterval(timer);
      document.removeEventListener("visibilitychange", hide);
      answered.current();
    };
  }, [scripts, stopped]);
  return heard;
}

/** The frame has no origin that could be named. */
const post = (frame: HTMLIFrameElement | null, message: unknown) =>
  frame?.contentWindow?.postMessage(message, "*");

/**
 * Drags in the frame, as if it were any other part of the card. A deck's script could make them up, and so rate its own
 * card: without a hand on the screen, they come to nothing.
 */
function pointerEvent({ name, x, y }: Extract<FrameMessage, { type: "pointer" }>): Event {
  const isByHand = navigator.userActivation.isActive;
  const isKnown = ["pointerdown", "pointermove", "pointerup"].includes(name);
  return new PointerEvent(isKnown && (isByHand || name !== "pointerup") ? name : "pointercancel", {
    bubbles: true,
    isPrimary: true,
    clientX: Number(x) || 0,
    clientY: Number(y) || 0,
  });
}

/**
 * A key that was pressed in the frame. It counts when the app sees it come up again, which no script can make up: for
 * that, the frame gives its focus back.
 */
function passOn(key: string, frame: HTMLIFrameElement) {
  const waiting = new AbortController();
  const { signal } = waiting;
  const lift = (event: KeyboardEvent) => {
    waiting.abort();
    if (event.isTrusted && event.key === key && !frame.closest("[inert]"))
      frame.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
  };
  frame.blur();
  window.addEventListener("keydown", () => waiting.abort(), { signal, capture: true });
  window.addEventListener("keyup", lift, { signal });
}
