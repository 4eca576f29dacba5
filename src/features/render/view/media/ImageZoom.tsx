import { type PointerEvent, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { commonTexts } from "../../../../core/ui/commonTexts";
import { useBackHandler } from "../../../../core/ui/navigator/useBackHandler";
import { preventFlings } from "../../../../core/ui/preventFlings";
import { useText } from "../../../../core/ui/useText";

const minScale = 0.5;
const maxScale = 4;

interface Place {
  x: number;
  y: number;
}

const middleOf = (points: Place[]): Place => ({
  x: points.reduce((sum, point) => sum + point.x, 0) / points.length,
  y: points.reduce((sum, point) => sum + point.y, 0) / points.length,
});

const spread = ([one, other]: Place[]) => (one && other ? Math.hypot(one.x - other.x, one.y - other.y) : 0);

/** Limits the position: a picture smaller than the screen stays centred, and a larger one always fills it. */
function within(shift: number, length: number, screen: number): number {
  const spare = Math.max(0, (length - screen) / 2);
  return Math.min(Math.max(shift, -spare), spare);
}

interface ImageZoomProps {
  url: string;
  onClose: () => void;
}

/** Shows a picture on the whole screen: pinch to zoom, drag to move, double tap to enlarge or reset. */
export function ImageZoom({ url, onClose }: ImageZoomProps) {
  const say = useText();
  const dialog = useRef<HTMLDialogElement>(null);
  const picture = useRef<HTMLImageElement>(null);
  const fingers = useRef(new Map<number, Place>());
  const [view, setView] = useState({ scale: 1, x: 0, y: 0 });

  useEffect(() => dialog.current?.showModal(), []);
  // Some browsers close a modal dialog with the back button or gesture. In all others, the page would close.
  useBackHandler(true, onClose);

  const move = (event: PointerEvent) => {
    if (!fingers.current.has(event.pointerId)) return;
    const before = [...fingers.current.values()];
    fingers.current.set(event.pointerId, { x: event.clientX, y: event.clientY });
    const after = [...fingers.current.values()];
    const growth = before.length > 1 ? spread(after) / (spread(before) || 1) : 1;
    const from = middleOf(before);
    const to = middleOf(after);
    const { offsetWidth = 0, offsetHeight = 0 } = picture.current ?? {};
    setView((now) => {
      const scale = Math.min(Math.max(now.scale * growth, minScale), maxScale);
      const centre = { x: window.innerWidth / 2, y: window.innerHeight / 2 };
      const shift = scale / now.scale;
      return {
        scale,
        x: within(
          to.x - centre.x - (from.x - centre.x - now.x) * shift,
          offsetWidth * scale,
          window.innerWidth,
        ),
        y: within(
          to.y - centre.y - (from.y - centre.y - now.y) * shift,
          offsetHeight * scale,
          window.innerHeight,
        ),
      };
    });
  };
  const lift = (event: PointerEvent) => fingers.current.delete(event.pointerId);

  return createPortal(
    <dialog
      ref={dialog}
      onClose={onClose}
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => event.stopPropagation()}
      className="m-0 size-full max-h-none max-w-none touch-none overflow-hidden bg-black"
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: fingers move the picture; the button below closes it */}
      <div
        ref={preventFlings}
        className="flex size-full items-center justify-center"
        onPointerDown={(event) => {
          event.currentTarget.setPointerCapture(event.pointerId);
          fingers.current.set(event.pointerId, { x: event.clientX, y: event.clientY });
        }}
        onPointerMove={move}
        onPointerUp={lift}
        onPointerCancel={lift}
        onDoubleClick={() => setView((now) => ({ scale: now.scale > 1 ? 1 : 2.5, x: 0, y: 0 }))}
      >
        <img
          ref={picture}
          src={url}
          alt=""
          draggable={false}
          // Drawings may have black lines on a transparent background.
          className="max-h-full max-w-full select-none bg-white"
          style={{ transform: `translate(${view.x}px, ${view.y}px) scale(${view.scale})` }}
        />
      </div>
      <button
        type="button"
        aria-label={say(commonTexts.close)}
        onClick={() => dialog.current?.close()}
        className="absolute top-[calc(env(safe-area-inset-top)+0.75rem)] right-4 flex size-11 items-center justify-center rounded-full bg-black/50 text-2xl text-white"
      >
        <CloseIcon />
      </button>
    </dialog>,
    document.body,
  );
}
