import { type PointerEvent, useEffect, useRef } from "react";
import { OcclusionEditorPainter } from "../../../core/ui/painters/OcclusionEditorPainter";
import { preventFlings } from "../../../core/ui/preventFlings";
import type { BoardState, OcclusionBoard } from "./OcclusionBoard";

interface OcclusionCanvasProps {
  board: OcclusionBoard;
  state: BoardState;
  /** `undefined` while the picture is loading. */
  url?: string;
  onPictureFailed: () => void;
}

/** Shows the picture with its masks, and passes all touches to the board. */
export function OcclusionCanvas({ board, state, url, onPictureFailed }: OcclusionCanvasProps) {
  const canvas = useRef<HTMLDivElement>(null);
  useEffect(() => preventFlings(canvas.current!), []);
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => {
      if (entry!.contentRect.width > 0) board.setCanvasSize(entry!.contentRect);
    });
    observer.observe(canvas.current!);
    return () => observer.disconnect();
  }, [board]);

  const place = (event: PointerEvent) => {
    const { left, top } = canvas.current!.getBoundingClientRect();
    return { x: event.clientX - left, y: event.clientY - top };
  };
  const { frame } = state;
  return (
    <div
      ref={canvas}
      data-testid="occlusion-canvas"
      className="relative size-full touch-none select-none overflow-hidden rounded-2xl bg-raised"
      onPointerDown={(event) => {
        event.currentTarget.setPointerCapture(event.pointerId);
        board.press(event.pointerId, place(event));
      }}
      onPointerMove={(event) => board.drag(event.pointerId, place(event))}
      onPointerUp={(event) => board.lift(event.pointerId)}
      onPointerCancel={(event) => board.cancel(event.pointerId)}
    >
      {url && (
        <img
          src={url}
          alt=""
          draggable={false}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
            board.setPictureSize({ width: naturalWidth, height: naturalHeight })
          }
          onError={onPictureFailed}
          // A layer of its own. Otherwise, the browser would repaint the picture whenever a mask moves.
          className="absolute max-w-none will-change-transform"
          style={frame}
        />
      )}
      <svg aria-hidden className="pointer-events-none absolute inset-0 size-full">
        <OcclusionEditorPainter
          shapes={state.shapes}
          selectedId={state.selectedId}
          draft={state.draft}
          picture={frame}
        />
      </svg>
    </div>
  );
}
