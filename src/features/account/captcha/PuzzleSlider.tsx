import { type KeyboardEvent, type PointerEvent, useRef } from "react";
import ArrowIcon from "~icons/material-symbols/arrow-forward-rounded";
import { preventFlings } from "../../../core/ui/preventFlings";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import type { SlidePuzzle } from "./slidePuzzle";
import { texts } from "./texts";

interface PuzzleSliderProps {
  puzzle: SlidePuzzle;
  /** From 0 to 1. */
  progress: number;
  isBusy: boolean;
  onChange: (progress: number) => void;
  onRelease: () => void;
}

const thumb = 44;
/** In pixels. Smaller movements are taps, which submit nothing. */
const slop = 4;

const percent = (share: number) => `${share * 100}%`;
const within = (progress: number) => Math.min(Math.max(progress, 0), 1);

/** The picture, and a track that moves the tile: with a finger, or with the arrow keys and Enter. */
export function PuzzleSlider({ puzzle, progress, isBusy, onChange, onRelease }: PuzzleSliderProps) {
  const say = useText();
  const { size, tileSize } = puzzle;
  const travel = Math.max(size.width - tileSize.width, 1);
  const top = Math.min(Math.max(puzzle.tileY, 0), Math.max(size.height - tileSize.height, 0));
  const drag = useRef<{ from: number; hasMoved: boolean }>(undefined);

  const follow = (event: PointerEvent<HTMLDivElement>) => {
    if (!drag.current) return;
    if (Math.abs(event.clientX - drag.current.from) > slop) drag.current.hasMoved = true;
    if (!drag.current.hasMoved) return;
    const track = event.currentTarget.getBoundingClientRect();
    onChange(within((event.clientX - track.left - thumb / 2) / (track.width - thumb)));
  };
  const release = () => {
    const hasMoved = drag.current?.hasMoved;
    drag.current = undefined;
    if (hasMoved) onRelease();
  };

  const press = (event: KeyboardEvent) => {
    const steps: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1, PageUp: 20, PageDown: -20 };
    const step = steps[event.key];
    if (isBusy || (!step && event.key !== "Enter")) return;
    event.preventDefault();
    if (step) onChange(within(progress + (step * 2) / travel));
    else onRelease();
  };

  return (
    <>
      <div
        className="relative overflow-hidden rounded-xl"
        style={{ aspectRatio: `${size.width} / ${size.height}` }}
      >
        <img src={puzzle.background.src} alt="" draggable={false} className="size-full" />
        <img
          src={puzzle.tile.src}
          alt=""
          draggable={false}
          className="absolute max-w-none drop-shadow-md"
          style={{
            width: percent(tileSize.width / size.width),
            top: percent(top / size.height),
            left: percent((progress * travel) / size.width),
          }}
        />
        {isBusy && (
          <span className="absolute inset-0 flex items-center justify-center bg-black/25 text-2xl text-white">
            <Spinner />
          </span>
        )}
      </div>
      <div
        ref={preventFlings}
        role="slider"
        tabIndex={0}
        aria-label={say(texts.title)}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={Math.round(progress * 100)}
        aria-disabled={isBusy}
        onKeyDown={press}
        onPointerDown={(event) => {
          if (isBusy) return;
          event.currentTarget.setPointerCapture(event.pointerId);
          drag.current = { from: event.clientX, hasMoved: false };
        }}
        onPointerMove={follow}
        onPointerUp={release}
        onPointerCancel={() => {
          drag.current = undefined;
        }}
        className="relative mt-4 h-11 touch-none select-none overflow-hidden rounded-full bg-raised"
      >
        <span
          aria-hidden
          className="absolute inset-0 flex items-center justify-center pl-9 text-muted text-sm"
          style={{ opacity: within(1 - 2 * progress) }}
        >
          {say(texts.hint)}
        </span>
        <span
          aria-hidden
          className="absolute inset-y-0 left-0 rounded-full bg-brand/20"
          style={{ width: `calc(${thumb}px + (100% - ${thumb}px) * ${progress})` }}
        />
        <span
          aria-hidden
          className="absolute inset-y-0 flex w-11 items-center justify-center rounded-full bg-brand text-on-brand text-xl shadow-md"
          style={{ left: `calc((100% - ${thumb}px) * ${progress})` }}
        >
          <ArrowIcon />
        </span>
      </div>
    </>
  );
}
