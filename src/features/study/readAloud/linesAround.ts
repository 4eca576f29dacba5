import type { CardAudioSegment } from "./CardAudioTrack";

interface LinesAround {
  readonly previous?: string;
  readonly current?: string;
  readonly next?: string;
}

/** Returns the line that was read last, with its neighbours. The answer stays hidden until it is read. */
export function linesAround(segments: readonly CardAudioSegment[], index: number): LinesAround {
  const lines = segments.flatMap((segment, at) => (segment.kind === "speech" ? { ...segment, at } : []));
  const place = Math.max(
    0,
    lines.findLastIndex(({ at }) => at <= index),
  );
  const [current, next] = lines.slice(place);
  const isHidden = next?.isBackSide && !segments[index]?.isBackSide;
  return {
    previous: lines[place - 1]?.text,
    current: current?.text,
    next: isHidden ? undefined : next?.text,
  };
}
