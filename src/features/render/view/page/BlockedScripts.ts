import { service } from "../../../../core/state/service";
import { preferenceStoreProvider } from "../../../../core/state/services";
import type { PreferenceStore } from "../../../../platform/PreferenceStore";

const startingKey = "card_scripts_starting";
const runningKey = "card_scripts_running";
const suspectedKey = "card_scripts_suspected";
const stoppedKey = "card_scripts_stopped";
const maxRemembered = 100;
/** The browser needs this long to end the process that the frames share. */
const framesAwayMs = 400;

/** The scripts of one frame. */
export interface ScriptsRun {
  /** Call it when the frame has replied: its scripts have started without an endless loop. */
  confirmReply(): void;
  /** Call it when the frame is gone. */
  end(): void;
}

/**
 * Remembers card scripts with endless loops, and blocks them from then on. The frames of all cards share one
 * process: a loop blocks every frame in it, and also new ones, until all of them are removed.
 */
export class BlockedScripts {
  private readonly listeners = new Set<() => void>();
  private isAway = false;
  /** The scripts of the current frames, in the order in which the frames appeared. */
  private readonly startingNow: string[] = [];
  private readonly runningNow: string[] = [];

  constructor(private readonly preferences: PreferenceStore) {
    // In some browsers, the app shares that process and freezes, too, until it is closed. The scripts that
    // were starting at that time have caused it.
    this.stop(this.read(startingKey));
    preferences.remove(startingKey);
    // A script can also freeze later, for example after a tap. But phones close apps for other reasons, too,
    // so scripts are only blocked the second time.
    const running = this.read(runningKey);
    const suspected = this.read(suspectedKey);
    this.stop(running.filter((scripts) => suspected.includes(scripts)));
    if (running.length) this.write(suspectedKey, running);
    preferences.remove(runningKey);
  }

  mayRun(scripts: string | undefined): boolean {
    return !scripts || !this.read(stoppedKey).includes(scripts);
  }

  /** Call it before the scripts of a frame start. */
  addRun(scripts: string): ScriptsRun {
    let list: string[] | undefined;
    const moveTo = (next?: string[]) => {
      if (list === next) return;
      list?.splice(list.indexOf(scripts), 1);
      next?.push(scripts);
      list = next;
      // The next card usually has the same scripts as the current one, so that nothing has to be written.
      const { startingNow, runningNow } = this;
      this.write(
        startingKey,
        startingNow.filter((each) => !runningNow.includes(each)),
      );
      this.write(runningKey, runningNow);
    };
    moveTo(this.startingNow);
    return { confirmReply: () => moveTo(this.runningNow), end: () => moveTo() };
  }

  /** Call it when no frame replies. Blocks the first scripts that never have, or else the first running. */
  blockUnresponsive() {
    if (this.isAway) return;
    this.stop([...this.startingNow, ...this.runningNow].slice(0, 1));
    this.removeFrames();
  }

  /** Blocks scripts that have broken a rule. The card is shown again without them. */
  block(scripts: string | undefined) {
    if (!scripts || !this.mayRun(scripts)) return;
    this.stop([scripts]);
    this.removeFrames();
  }

  /** Whether all frames must be removed for a moment, so that the browser ends their process. */
  readonly areFramesAway = () => this.isAway;

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };

  private removeFrames() {
    this.setAway(true);
    setTimeout(() => this.setAway(false), framesAwayMs);
  }

  private setAway(isAway: boolean) {
    this.isAway = isAway;
    for (const listener of this.listeners) listener();
  }

  private stop(scripts: readonly string[]) {
    if (!scripts.length) return;
    this.write(stoppedKey, [...this.read(stoppedKey), ...scripts].slice(-maxRemembered));
  }

  private read(key: string): string[] {
    return this.preferences.getString(key)?.split("\n") ?? [];
  }

  private write(key: string, scripts: readonly string[]) {
    if (scripts.length) this.preferences.set(key, [...new Set(scripts)].join("\n"));
    else if (this.preferences.getString(key)) this.preferences.remove(key);
  }
}

export const blockedScriptsProvider = service(
  "blockedScriptsProvider",
  (get) => new BlockedScripts(get(preferenceStoreProvider)),
);
