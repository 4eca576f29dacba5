import { type PointerEvent, type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from "react";
import SoundIcon from "~icons/material-symbols/music-note-rounded";
import PauseIcon from "~icons/material-symbols/pause-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import { Page } from "../../core/ui/navigator/Page";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { preventFlings } from "../../core/ui/preventFlings";
import { useOnOpen } from "../../core/ui/useOnOpen";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { Chip } from "../../core/ui/widgets/Chip";
import type { cutSound } from "../../platform/cutSound";
import { openDevicePlayer } from "../../platform/SoundPlayer";
import { decodeSound } from "../../platform/soundFiles";
import { AudioTrimNotifier } from "./AudioTrimNotifier";
import { AudioTrimWaveform } from "./AudioTrimWaveform";
import { formatTrimTime } from "./formatTimes";
import { texts } from "./texts";

const step = 0.1;
/** Seconds per pixel when a finger drags one of the times. */
const dragStep = 0.05;

/** Uses a large library, which is only loaded when it is needed. */
const cut = async (...sound: Parameters<typeof cutSound>) =>
  (await import("../../platform/cutSound")).cutSound(...sound);

/** Lets the learner keep a part of a recording. */
export function AudioTrimPage({ file }: { file: File }) {
  const say = useText();
  const close = useClosePage<File>();
  const [trim] = useState(
    () => new AudioTrimNotifier(file, { decode: decodeSound, cut, openPlayer: openDevicePlayer }),
  );
  const { length, waveform, start, end, position, isPreviewing, isProcessing, error } = useSyncExternalStore(
    trim.subscribe,
    trim.getState,
  );
  useOnOpen(() => void trim.load());
  useEffect(() => () => trim.release(), [trim]);
  const confirm = async () => {
    const trimmed = await trim.confirm();
    if (trimmed) close(trimmed);
  };
  const selected = Math.min(Math.max(end - start, 0), length);
  const part = (seconds: number) => `${length > 0 ? (100 * seconds) / length : 0}%`;
  const Play = isPreviewing ? PauseIcon : PlayIcon;

  return (
    <Page
      title={say(texts.trim)}
      footer={
        <Button wide busy={isProcessing} disabled={length === 0} onClick={confirm}>
          {say(texts.confirmTrim)}
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Card className="flex items-center gap-3">
          <span className="flex size-11 shrink-0 items-center justify-center rounded-xl bg-brand-soft text-brand text-xl">
            <SoundIcon />
          </span>
          <div className="min-w-0 flex-1">
            <p className="line-clamp-2 font-bold text-sm">{say(texts.title)}</p>
            <p className="text-muted text-sm">{say(texts.wholeLength(formatTrimTime(length)))}</p>
          </div>
          <Chip>{file.name.split(".").at(-1)!.toUpperCase()}</Chip>
        </Card>
        {error && (
          <p role="alert" className="rounded-xl bg-danger-soft px-3 py-2 text-danger text-sm">
            {say(error)}
          </p>
        )}
        <AudioTrimWaveform
          waveform={waveform}
          start={start}
          end={end}
          length={length}
          position={position}
          onRange={(from, to) => trim.setRange(from, to)}
          onSeek={(seconds) => trim.seek(seconds)}
        />
        <div className="grid grid-cols-3 gap-2">
          <TimeBox
            label={say(texts.start)}
            value={formatTrimTime(start)}
            onDrag={(way) => trim.nudgeStart(way * dragStep)}
          />
          <TimeBox
            label={say(texts.selected)}
            value={`${selected.toFixed(1)}s`}
            onTap={() => trim.togglePreview()}
          />
          <TimeBox
            label={say(texts.end)}
            value={formatTrimTime(end)}
            onDrag={(way) => trim.nudgeEnd(way * dragStep)}
          />
        </div>
        {/* The waveform may be wider than the screen. This bar shows the whole sound. */}
        <div aria-hidden className="h-1.5 overflow-hidden rounded-full bg-raised">
          <div
            className="h-full rounded-full bg-brand"
            style={{ marginLeft: part(start), width: part(selected) }}
          />
        </div>
        <Button
          kind="secondary"
          icon={<Play aria-hidden className="text-xl" />}
          onClick={() => trim.togglePreview()}
          className="self-center rounded-full"
        >
          {say(isPreviewing ? texts.pausePreview : texts.preview)}
        </Button>
        <div className="grid grid-cols-2 gap-3">
          <FineTune label={say(texts.nudgeStart)} onNudge={(by) => trim.nudgeStart(by)} />
          <FineTune label={say(texts.nudgeEnd)} onNudge={(by) => trim.nudgeEnd(by)} />
        </div>
      </div>
    </Page>
  );
}

interface TimeBoxProps {
  label: string;
  value: string;
  onTap?: () => void;
  /** Called when a finger drags the time sideways, with the distance in pixels. */
  onDrag?: (way: number) => void;
}

function TimeBox({ label, value, onTap, onDrag }: TimeBoxProps) {
  const last = useRef<number>(undefined);
  const stop = () => {
    last.current = undefined;
  };
  if (onTap) {
    return (
      <button type="button" onClick={onTap} className="rounded-2xl bg-brand-soft px-1 py-2.5 text-brand">
        <span className="block text-xs">{label}</span>
        <span className="mt-0.5 block font-bold text-sm tabular-nums">{value}</span>
      </button>
    );
  }
  return (
    <div
      ref={preventFlings}
      onPointerDown={(event: PointerEvent) => {
        event.currentTarget.setPointerCapture(event.pointerId);
        last.current = event.clientX;
      }}
      onPointerMove={(event) => {
        if (last.current === undefined || event.clientX === last.current) return;
        onDrag?.(event.clientX - last.current);
        last.current = event.clientX;
      }}
      onPointerUp={stop}
      onPointerCancel={stop}
      className="touch-pan-y rounded-2xl bg-raised px-1 py-2.5 text-center"
    >
      <p className="text-muted text-xs">{label}</p>
      <p className="mt-0.5 font-bold text-sm tabular-nums">{value}</p>
    </div>
  );
}

function FineTune({ label, onNudge }: { label: ReactNode; onNudge: (by: number) => void }) {
  return (
    <div className="text-center">
      <p className="mb-1.5 text-muted text-xs">{label}</p>
      <div className="flex justify-center gap-2">
        {[-step, step].map((by) => (
          <Button key={by} kind="secondary" onClick={() => onNudge(by)} className="min-w-0 flex-1 px-1">
            {by > 0 ? "+" : "−"}
            {step}s
          </Button>
        ))}
      </div>
    </div>
  );
}
