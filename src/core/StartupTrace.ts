interface StartupTraceEntry {
  /** Area and step, separated by dots: "splash.video.playing". */
  name: string;
  elapsedMs: number;
  /** Time since the previous entry. */
  deltaMs: number;
  /** Duration of a measured step. */
  costMs?: number;
  detail?: string;
}

interface MeasureOptions {
  detail?: string;
  /** Records only the first run of a step. */
  once?: boolean;
}

/** What the trace needs from its environment. */
export interface TraceSurroundings {
  /** Milliseconds of a monotonic clock. */
  now(): number;
  print(text: string): void;
  /** Calls back once, at the next animation frame. */
  onFrame(callback: () => void): void;
  /** Adds a mark to the browser's timeline, which starts with the navigation. */
  note?(name: string): void;
}

const maxFrameLines = 240;

function entryLine({ name, elapsedMs, deltaMs, costMs, detail }: StartupTraceEntry): string {
  const cost = costMs === undefined ? "" : ` cost=${costMs}ms`;
  const remark = detail === undefined ? "" : `  |  ${detail}`;
  return `${`${elapsedMs}ms`.padStart(8)} ${`(+${deltaMs}ms)`.padStart(11)}${cost}  ${name}${remark}`;
}

/**
 * Records and prints the steps of one app start. Before `start` is called, it only runs the measured actions.
 */
export function createStartupTrace({ now, print, onFrame, note }: TraceSurroundings) {
  const entries: StartupTraceEntry[] = [];
  const frameLines: string[] = [];
  const onceNames = new Set<string>();
  let startedAt: number | undefined;
  let dumpedCount = 0;
  let isMeasuringFrames = false;

  const elapsed = () => Math.trunc(now() - (startedAt ?? now()));

  function record(name: string, detail?: string, costMs?: number) {
    const elapsedMs = elapsed();
    const deltaMs = elapsedMs - (entries.at(-1)?.elapsedMs ?? 0);
    const entry = { name, elapsedMs, deltaMs, costMs, detail };
    entries.push(entry);
    note?.(name);
    print(`[StartupTrace] ${entryLine(entry)}`);
  }

  function isFirst(name: string): boolean {
    if (onceNames.has(name)) return false;
    onceNames.add(name);
    return true;
  }

  const isRecorded = (name: string, { once = false }: MeasureOptions) =>
    startedAt !== undefined && (!once || isFirst(name));

  function mark(name: string, detail?: string) {
    if (startedAt !== undefined) record(name, detail);
  }

  function stopFrameTimings() {
    isMeasuringFrames = false;
  }

  return {
    /** Called in the app's first line. All times count from here. */
    start() {
      if (startedAt !== undefined) return;
      startedAt = now();
      record("main.entry", "应用代码侧计时起点");
    },

    mark,

    markOnce(name: string, detail?: string) {
      if (startedAt !== undefined && isFirst(name)) record(name, detail);
    },

    markAfterNextFrame(name: string, detail?: string) {
      // The second frame starts after the first one has been drawn.
      if (startedAt !== undefined) onFrame(() => onFrame(() => mark(name, detail)));
    },

    async measure<Result>(name: string, action: () => Promise<Result>, options: MeasureOptions = {}) {
      if (!isRecorded(name, options)) return action();
      const startedAt = now();
      try {
        return await action();
      } finally {
        record(name, options.detail, Math.trunc(now() - startedAt));
      }
    },

    measureSync<Result>(name: string, action: () => Result, options: MeasureOptions = {}): Result {
      if (!isRecorded(name, options)) return action();
      const startedAt = now();
      try {
        return action();
      } finally {
        record(name, options.detail, Math.trunc(now() - startedAt));
      }
    },

    /** Prints the entries since the last dump, and stops measuring frames. */
    dump(label: string) {
      const newEntries = entries.slice(dumpedCount);
      if (newEntries.length === 0) return;
      dumpedCount = entries.length;
      const slowest = newEntries.toSorted((a, b) => b.deltaMs - a.deltaMs).slice(0, 5);
      const lines = [
        `===== [StartupTrace] ${label} | 距 main() 入口 ${elapsed()}ms （不含原生/引擎启动耗时）=====`,
        ...newEntries.map((entry) => `  ${entryLine(entry)}`),
        `  -- 增量耗时 Top: ${slowest.map(({ name, deltaMs }) => `${name}=${deltaMs}ms`).join(" > ")}`,
      ];
      if (frameLines.length > 0)
        lines.push(
          `  -- 启动阶段帧耗时（${frameLines.length} 帧，时间列为距首个采样帧的偏移）:`,
          ...frameLines,
        );
      print([...lines, "====="].join("\n"));
      stopFrameTimings();
    },

    startFrameTimings() {
      if (startedAt === undefined || isMeasuringFrames) return;
      isMeasuringFrames = true;
      let first: number | undefined;
      let previous = 0;
      const sample = () => {
        if (!isMeasuringFrames || frameLines.length >= maxFrameLines) return;
        const time = now();
        first ??= time;
        // Browsers report when a frame starts, but not how long it takes.
        if (time > first)
          frameLines.push(
            `  frame @${Math.trunc(time - first)}ms  animation frame after ${Math.round(time - previous)}ms`,
          );
        previous = time;
        onFrame(sample);
      };
      onFrame(sample);
    },

    stopFrameTimings,
  };
}

/** The trace of this app start. Its steps are also in the browser's timeline, as "startup:" marks. */
export const StartupTrace = createStartupTrace({
  now: () => performance.now(),
  print: (text) => console.debug(text),
  onFrame: (callback) => globalThis.requestAnimationFrame?.(callback),
  note: (name) => performance.mark(`startup:${name}`),
});
