import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { AppLogger } from "../../../../core/AppLogger";
import { useAtomValue } from "../../../../core/state/atom";
import { mediaStoreProvider } from "../../../../core/state/services";
import { useNavigator } from "../../../../core/ui/navigator/navigatorProvider";
import { isOutOfReach } from "../../../../core/ui/outOfReach";
import { readMedia } from "../media/mediaUrls";
import type { CardPage } from "./buildCardPage";
import { keepFocusFrom } from "./keepFocusFrom";
import { MessageLoad } from "./MessageLoad";
import { silenceWatchProvider } from "./SilenceWatch";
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

/** What any script of the card may say. */
type FrameMessage =
  | { type: "ready" | "pong" | "step" }
  | { type: "media"; names: unknown }
  | { type: "typed"; text: unknown }
  | { type: "height"; height: unknown };

/** What the learner did on the card. It comes by a port that the scripts of the card have no hold of. */
type HandMessage =
  | { type: "tap" | "check" }
  | { type: "link"; address: string }
  | { type: "play"; index: number }
  | { type: "key"; key: string }
  | { type: "pointer"; name: string; x: number; y: number };

/** Steps that a card may add to the browser's history, where the back button finds them. */
const mostSteps = 5;

/** Files that a card may ask for. Each is read and handed in, however small. */
const mostFiles = 1000;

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
  const stopped = useAtomValue(stoppedScriptsProvider);
  const silence = useAtomValue(silenceWatchProvider);
  const navigator = useNavigator();
  const load = useRef(new MessageLoad());
  const steps = useRef(0);
  const answered = useScriptsWatch(page, () => post(frame.current, { type: "ping" }));

  const asked = useRef(0);
  const sendMedia = async (names: readonly unknown[]) => {
    const wanted = names.slice(0, mostFiles - asked.current).map(String);
    asked.current += wanted.length;
    const read = async (name: string) => [name, await readMedia(mediaStore, name)] as const;
    try {
      post(frame.current, { type: "media", files: await Promise.all(wanted.map(read)) });
    } catch (error) {
      AppLogger.warning("[CardFrame] files of the card cannot be read", error);
    }
  };

  /** The card in hand. Its neighbours, and its other side, only wait. */
  const isInHand = () => frame.current !== null && !isOutOfReach(frame.current);
  const followHand = ({ data }: MessageEvent<HandMessage>) => {
    if (!isInHand()) return;
    if (data.type === "tap") on.onTap?.();
    if (data.type === "check") on.onCheck?.();
    if (data.type === "link") on.onLink?.(data.address);
    if (data.type === "play") on.onPlay?.(data.index);
    if (data.type === "pointer") frame.current?.dispatchEvent(pointerEvent(data));
    if (data.type === "key")
      frame.current?.dispatchEvent(new KeyboardEvent("keydown", { key: data.key, bubbles: true }));
  };
  const latestHand = useRef(followHand);
  latestHand.current = followHand;

  useEffect(() => {
    const listen = (event: MessageEvent<FrameMessage | null>) => {
      if (!frame.current || event.source !== frame.current.contentWindow) return;
      silence.heard();
      // Only now is the message unpacked, so this tells how much there is of it.
      const begun = performance.now();
      const { data } = event;
      if (load.current.isTooMuch(performance.now() - begun, begun)) return stopped.banish(page.scripts);
      if (typeof data !== "object" || !data) return;
      if (data.type === "ready" && !isReady) {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = (event) => latestHand.current(event);
        frame.current.contentWindow?.postMessage({ type: "hand" }, "*", [port2]);
        setReadyHtml(page.html);
        asked.current = 0;
        steps.current = 0;
        void sendMedia(page.mediaNames);
      }
      if (data.type === "pong") answered();
      if (data.type === "step") {
        steps.current += 1;
        if (steps.current !== mostSteps) return;
        stopped.banish(page.scripts);
        // By then the frame is gone, and the last of its steps have come.
        setTimeout(() => navigator.renewSteps(), 200);
      }
      if (data.type === "media" && Array.isArray(data.names)) void sendMedia(data.names);
      if (data.type === "height" && Number.isFinite(data.height)) on.onHeight?.(Number(data.height));
      if (data.type === "typed" && typeof data.text === "string" && isInHand())
        on.onTyped?.(data.text.slice(0, 10_000));
    };
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  });
  useEffect(() => keepFocusFrom(frame.current!, () => stopped.banish(page.scripts)), [page, stopped]);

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

/** Keeps account of the scripts of a page. Call what it returns when the page has answered a ping. */
function useScriptsWatch({ scripts }: CardPage, ping: () => void): () => void {
  const stopped = useAtomValue(stoppedScriptsProvider);
  const silence = useAtomValue(silenceWatchProvider);
  const latestPing = useRef(ping);
  latestPing.current = ping;
  const started = useRef<ReturnType<typeof stopped.starting>>(undefined);
  useLayoutEffect(() => {
    if (!scripts) return;
    const start = stopped.starting(scripts);
    started.current = start;
    const endWatch = silence.watch(() => latestPing.current());
    // Whoever can be hidden is not held up; the app may be closed now, and that is nobody's fault.
    const hide = () => document.hidden && start.ends();
    document.addEventListener("visibilitychange", hide);
    return () => {
      endWatch();
      document.removeEventListener("visibilitychange", hide);
      started.current = undefined;
      start.ends();
    };
  }, [scripts, stopped, silence]);
  return () => {
    if (!document.hidden) started.current?.answers();
  };
}

/** The frame has no origin that could be named. */
const post = (frame: HTMLIFrameElement | null, message: unknown) =>
  frame?.contentWindow?.postMessage(message, "*");

/** Drags in the frame, as if it were any other part of the card. */
function pointerEvent({ name, x, y }: Extract<HandMessage, { type: "pointer" }>): Event {
  return new PointerEvent(name, { bubbles: true, isPrimary: true, clientX: x, clientY: y });
}
