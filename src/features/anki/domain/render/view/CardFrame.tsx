import { useEffect, useRef, useState } from "react";
import { AppLogger } from "../../../../../core/AppLogger";
import { useAtomValue } from "../../../../../core/state/atom";
import { mediaStoreProvider } from "../../../../../core/state/services";
import type { CardPage } from "./buildCardPage";
import { readMedia } from "./mediaUrls";

export interface CardFrameProps {
  page: CardPage;
  title: string;
  /** The numbers of the sound buttons whose sound is heard now. */
  playing: readonly number[];
  onTap?: () => void;
  onTyped?: (text: string) => void;
  onCheck?: () => void;
  onPlay?: (index: number) => void;
  onHeight?: (height: number) => void;
  /** A script of the deck has sent the page away: the browser shows an error in its place. */
  onLost?: () => void;
}

type FrameMessage =
  | { type: "ready" | "tap" | "check" }
  | { type: "typed"; text: unknown }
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

  useEffect(() => {
    const listen = ({ source, data }: MessageEvent<FrameMessage | null>) => {
      if (source !== frame.current?.contentWindow || typeof data !== "object") return;
      if (data?.type === "ready") setReadyHtml(page.html);
      if (data?.type === "tap") on.onTap?.();
      if (data?.type === "check") on.onCheck?.();
      if (data?.type === "typed" && typeof data.text === "string") on.onTyped?.(data.text);
      if (data?.type === "play" && typeof data.index === "number") on.onPlay?.(data.index);
      if (data?.type === "height" && Number.isFinite(data.height)) on.onHeight?.(data.height);
      if (data?.type === "key" || data?.type === "pointer") frame.current?.dispatchEvent(inputEvent(data));
    };
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  });

  useEffect(() => {
    if (!isReady) return;
    let isCurrent = true;
    const read = async (name: string) => [name, await readMedia(mediaStore, name)] as const;
    Promise.all(page.mediaNames.map(read))
      .then((files) => isCurrent && post(frame.current, { type: "media", files }))
      .catch((error) => AppLogger.warning("[CardFrame] files of the card cannot be read", error));
    return () => {
      isCurrent = false;
    };
  }, [isReady, page, mediaStore]);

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

/** The frame has no origin that could be named. */
const post = (frame: HTMLIFrameElement | null, message: unknown) =>
  frame?.contentWindow?.postMessage(message, "*");

/**
 * Keys and drags in the frame, as if it were any other part of the card. A deck's script could make them up, and so
 * rate its own cards: without a hand on the screen or the keys, they come to nothing.
 */
function inputEvent(data: Extract<FrameMessage, { type: "key" | "pointer" }>): Event {
  const isByHand = navigator.userActivation.isActive;
  if (data.type === "key")
    return new KeyboardEvent("keydown", { key: isByHand ? data.key : "", bubbles: true });
  const isKnown = ["pointerdown", "pointermove", "pointerup"].includes(data.name);
  return new PointerEvent(isKnown && (isByHand || data.name !== "pointerup") ? data.name : "pointercancel", {
    bubbles: true,
    isPrimary: true,
    clientX: Number(data.x) || 0,
    clientY: Number(data.y) || 0,
  });
}
