import { service } from "../../../../core/state/service";
import { stoppedScriptsProvider } from "./StoppedScripts";

const pingEveryMs = 1000;
/** So many stay without an answer while a script runs without end. At first, the browser has to start the process. */
const mostUnanswered = { atFirst: 8, later: 4 };

/**
 * Notices a script that never comes to an end. The frames of all cards share one process, so it silences all of them, and one
 * that answers speaks for all.
 */
export class SilenceWatch {
  private readonly pings = new Set<() => void>();
  private timer: ReturnType<typeof setInterval> | undefined;
  private unanswered = 0;
  private most = mostUnanswered.atFirst;

  constructor(private readonly onSilence: () => void) {}

  /** For each frame with scripts: `ping` asks it for an answer. The returned function ends it. */
  watch(ping: () => void): () => void {
    if (this.pings.size === 0) {
      this.unanswered = 0;
      this.most = mostUnanswered.atFirst;
      this.timer = setInterval(() => this.askAll(), pingEveryMs);
    }
    this.pings.add(ping);
    return () => {
      this.pings.delete(ping);
      if (this.pings.size === 0) clearInterval(this.timer);
    };
  }

  /** At every sign of life of a frame. */
  heard() {
    this.unanswered = 0;
    this.most = mostUnanswered.later;
  }

  private askAll() {
    if (document.hidden) {
      this.unanswered = 0;
      return;
    }
    if (this.unanswered === this.most) this.onSilence();
    this.unanswered += 1;
    for (const ping of this.pings) ping();
  }
}

export const silenceWatchProvider = service("silenceWatchProvider", (get) => {
  const stopped = get(stoppedScriptsProvider);
  return new SilenceWatch(() => stopped.silent());
});
