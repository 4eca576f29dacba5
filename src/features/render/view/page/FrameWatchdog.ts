import { service } from "../../../../core/state/service";
import { blockedScriptsProvider } from "./BlockedScripts";

const pingEveryMs = 1000;
/** How many pings may stay without a reply. At first, the browser has to start the process. */
const maxUnanswered = { atFirst: 8, later: 4 };

/**
 * Watchdog for endless loops in card scripts. All card frames share one process: a loop blocks every frame,
 * and a reply from one proves that none is blocked.
 */
export class FrameWatchdog {
  private readonly pings = new Set<() => void>();
  private timer: ReturnType<typeof setInterval> | undefined;
  private unanswered = 0;
  private limit = maxUnanswered.atFirst;

  constructor(private readonly onSilence: () => void) {}

  /** Watches a frame until the returned function is called. `ping` has to request a reply from the frame. */
  watch(ping: () => void): () => void {
    if (this.pings.size === 0) {
      this.unanswered = 0;
      this.limit = maxUnanswered.atFirst;
      this.timer = setInterval(() => this.pingAll(), pingEveryMs);
    }
    this.pings.add(ping);
    return () => {
      this.pings.delete(ping);
      if (this.pings.size === 0) clearInterval(this.timer);
    };
  }

  /** Call it for every message from a frame. */
  reset() {
    this.unanswered = 0;
    this.limit = maxUnanswered.later;
  }

  private pingAll() {
    if (document.hidden) {
      this.unanswered = 0;
      return;
    }
    if (this.unanswered === this.limit) this.onSilence();
    this.unanswered += 1;
    for (const ping of this.pings) ping();
  }
}

export const frameWatchdogProvider = service("frameWatchdogProvider", (get) => {
  const blocked = get(blockedScriptsProvider);
  return new FrameWatchdog(() => blocked.blockUnresponsive());
});
