import { type PointerEvent, type TouchEvent, useEffect, useRef, useState } from "react";
import ZoomInIcon from "~icons/material-symbols/zoom-in-rounded";
import ZoomOutIcon from "~icons/material-symbols/zoom-out-rounded";
import { classes } from "../../core/ui/classes";
import { preventFlings } from "../../core/ui/preventFlings";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { type ClipTrack, clipTrack, timeLabels, waveformBars } from "./clipPainting";
import { texts } from "./texts";

interface AudioTrimWaveformProps {
  waveform: readonly number[];
  /** All times are in seconds. */
  start: number;
  end: number;
  length: number;
  position: number;
  onRange: (start: number, end: number) => void;
  onSeek: (seconds: number) => void;
}

const height = 140;
const rulerHeight = 20;
const minZoom = 0.5;
const maxZoom = 5;
const bounded = (zoom: number) => Math.min(Math.max(zoom, minZoom), maxZoom);

/** The waveform of a sound, with two handles for the selection. */
export function AudioTrimWaveform(props: AudioTrimWaveformProps) {
  const { waveform, start, end, length, position, onRange, onSeek } = props;
  const say = useText();
  const [zoom, setZoom] = useState(1);
  const [width, setWidth] = useState(0);
  const scroller = useRef<HTMLDivElement>(null);
  const pinch = useRef<{ zoom: number; distance: number }>(undefined);
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setWidth(entry!.contentRect.width));
    observer.observe(scroller.current!);
    return () => observer.disconnect();
  }, []);

  const track = clipTrack({ width, zoom, length });
  const onTouches = ({ touches }: TouchEvent) => {
    pinch.current = touches.length === 2 ? { zoom, distance: fingerDistance(touches) } : undefined;
  };
  const onTouchMove = ({ touches }: TouchEvent) => {
    if (pinch.current)
      setZoom(bounded((pinch.current.zoom * fingerDistance(touches)) / pinch.current.distance));
  };
  /** Ignores the handles during a pinch, because one of the fingers may touch a handle. */
  const select = (from: number, to: number) => {
    if (!pinch.current) onRange(from, to);
  };
  const bars = waveformBars(waveform, track, height - rulerHeight);
  return (
    <Card className="p-3">
      <div className="flex items-center">
        <span className="flex-1 px-1 text-muted text-xs">{say(texts.zoom(Math.trunc(zoom * 100)))}</span>
        <IconButton
          icon={<ZoomOutIcon />}
          label={say(texts.zoomOut)}
          disabled={zoom <= minZoom}
          onClick={() => setZoom(bounded(zoom / 1.25))}
        />
        <IconButton
          icon={<ZoomInIcon />}
          label={say(texts.zoomIn)}
          disabled={zoom >= maxZoom}
          onClick={() => setZoom(bounded(zoom * 1.25))}
        />
      </div>
      <div
        ref={scroller}
        className="touch-pan-x overflow-x-auto overscroll-x-contain"
        onTouchStart={onTouches}
        onTouchMove={onTouchMove}
        onTouchEnd={onTouches}
      >
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the preview button and the boxes below do the same */}
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
        <div
          className="relative"
          style={{ width: track.contentWidth, height }}
          onClick={(event) => {
            const { left } = event.currentTarget.getBoundingClientRect();
            onSeek(track.timeAt(event.clientX - left));
          }}
        >
          <svg aria-hidden width={track.contentWidth} height={height} className="absolute inset-0">
            {timeLabels(track).map(({ x, label }) => (
              <text key={x} x={x} y={9.5} fontSize={10} textAnchor="middle" className="fill-muted">
                {label}
              </text>
            ))}
            <g transform={`translate(0 ${rulerHeight})`} strokeWidth={3} strokeLinecap="round">
              <path d={bars} className="stroke-line" />
              <clipPath id="kept">
                <rect
                  x={track.xAt(start) - 2}
                  width={Math.max(0, track.xAt(end) - track.xAt(start)) + 4}
                  height={height}
                />
              </clipPath>
              <path d={bars} clipPath="url(#kept)" className="stroke-brand" />
            </g>
            <g strokeWidth={2} className="stroke-brand">
              {[12, height - 12].map((y) => (
                <line key={y} x1={track.xAt(start)} x2={track.xAt(end)} y1={y} y2={y} />
              ))}
            </g>
          </svg>
          <span
            aria-hidden
            className="absolute inset-y-2.5 w-0.5 -translate-x-1/2 bg-danger"
            style={{ left: track.xAt(position) }}
          />
          <TrimHandle
            side="start"
            label={say(texts.start)}
            track={track}
            time={start}
            onDrag={(time) => select(time, end)}
          />
          <TrimHandle
            side="end"
            label={say(texts.end)}
            track={track}
            time={end}
            onDrag={(time) => select(start, time)}
          />
        </div>
      </div>
    </Card>
  );
}

interface TrimHandleProps {
  side: "start" | "end";
  label: string;
  track: ClipTrack;
  time: number;
  onDrag: (time: number) => void;
}

function TrimHandle({ side, label, track, time, onDrag }: TrimHandleProps) {
  /** The distance from the handle's time to the finger, in pixels. */
  const grabOffset = useRef<number>(undefined);
  const onPointerDown = (event: PointerEvent) => {
    event.currentTarget.setPointerCapture(event.pointerId);
    grabOffset.current = event.clientX - track.xAt(time);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the buttons below do the same in steps
    // biome-ignore lint/a11y/useKeyWithClickEvents: only prevents a tap on the waveform
    <div
      ref={preventFlings}
      title={label}
      data-testid={`trim-${side}`}
      onClick={(event) => event.stopPropagation()}
      onPointerDown={onPointerDown}
      onPointerMove={(event) => {
        if (grabOffset.current !== undefined) onDrag(track.timeAt(event.clientX - grabOffset.current));
      }}
      onPointerUp={() => {
        grabOffset.current = undefined;
      }}
      onPointerCancel={() => {
        grabOffset.current = undefined;
      }}
      // Wider than it looks, and outside the selection, so that two close handles can be distinguished.
      className={classes(
        "absolute inset-y-3 flex w-11 touch-none",
        side === "start" ? "-translate-x-9 justify-end" : "-translate-x-2 justify-start",
      )}
      style={{ left: track.xAt(time) }}
    >
      <span
        className={classes(
          "flex w-4 items-center justify-center bg-brand shadow-md",
          side === "start" ? "rounded-l-lg" : "rounded-r-lg",
        )}
      >
        <span className="h-5 w-0.5 rounded-full bg-white" />
      </span>
    </div>
  );
}

const fingerDistance = ({ 0: a, 1: b }: TouchEvent["touches"]) =>
  Math.max(1, Math.hypot(a!.clientX - b!.clientX, a!.clientY - b!.clientY));
