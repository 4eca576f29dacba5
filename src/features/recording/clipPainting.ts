import { formatDurationMmSs } from "./formatTimes";

/** Maps the times of a sound to positions on its track, which may be wider than the screen. */
export interface ClipTrack {
  readonly margin: number;
  readonly width: number;
  readonly contentWidth: number;
  readonly length: number;
  xAt(seconds: number): number;
  timeAt(x: number): number;
}

const pixelsPerSecond = 20;

export function clipTrack({
  width: visible,
  zoom,
  length,
}: {
  width: number;
  zoom: number;
  /** In seconds. */
  length: number;
}): ClipTrack {
  const margin = 0.1 * visible;
  const width = Math.max(visible - 2 * margin, zoom * pixelsPerSecond * length);
  const part = (value: number) => Math.min(Math.max(value, 0), 1);
  return {
    margin,
    width,
    contentWidth: width + 2 * margin,
    length,
    xAt: (seconds) => margin + (length > 0 ? part(seconds / length) * width : 0),
    timeAt: (x) => (length > 0 && width > 0 ? part((x - margin) / width) * length : 0),
  };
}

export function timeLabels({ width, length, xAt }: ClipTrack): { x: number; label: string }[] {
  if (!(length > 0 && width > 0)) return [];
  const fiveSeconds = (width / length) * 5;
  const step = fiveSeconds < 50 ? 10 : fiveSeconds > 150 ? 2 : 5;
  return Array.from({ length: Math.floor(length / step) + 1 }, (_, index) => ({
    x: xAt(index * step),
    label: formatDurationMmSs(index * step * 1000),
  }));
}

const barDistance = 5;

/** Returns the waveform as an SVG path, with a vertical line for each bar. */
export function waveformBars(
  waveform: readonly number[],
  { margin, width }: ClipTrack,
  height: number,
): string {
  if (waveform.length === 0) return "";
  const count = Math.floor(width / barDistance);
  const tallest = 0.7 * height;
  return Array.from({ length: count }, (_, bar) => {
    const level = waveform[Math.floor((bar / count) * waveform.length)]!;
    // The line's round ends are part of the bar.
    const barLength = Math.min(Math.max(level * tallest, 4), tallest) - 3;
    return `M${(margin + bar * barDistance + 1.5).toFixed(1)} ${((height - barLength) / 2).toFixed(1)}v${barLength.toFixed(1)}`;
  }).join("");
}
