import { service } from "../../../../core/state/service";
import { preferenceStoreProvider } from "../../../../core/state/services";
import type { PreferenceStore } from "../../../../platform/PreferenceStore";

const startingKey = "card_scripts_starting";
const runningKey = "card_scripts_running";
const suspectedKey = "card_scripts_suspected";
const stoppedKey = "card_scripts_stopped";
const mostRemembered = 100;
/** By then the browser has ended the process that the frames shared. */
const framesAwayMs = 400;

/**
 * Knows the scripts of cards that never came to an end, so that they get no second chance to hold up the learner.
 *
 * The frames of all cards share one process. Once a script holds it up, every frame in it is silent, and each new one
 * would be, until all of them are gone.
 */
export class StoppedScripts {
  private readonly listeners = new Set<() => void>();
  private isAway = false;
  /** Those of the frames that are there now, in the order in which they came. */
  private readonly startingNow: string[] = [];
  private readonly runningNow: string[] = [];

  constructor(private readonly preferences: PreferenceStore) {
    // Where the app shares that process too, it stood still and was closed: what was starting then has done it.
    this.stop(this.read(startingKey));
    preferences.remove(startingKey);
    // A script may also stand still later, at a tap. But phones end apps for other reasons, too, so once is no proof.
    const running = this.read(runningKey);
    const suspected = this.read(suspectedKey);
    this.stop(running.filter((scripts) => suspected.includes(scripts)));
    if (running.length) this.write(suspectedKey, running);
    preferences.remove(runningKey);
  }

  mayRun(scripts: string | undefined): boolean {
    return !scripts || !this.read(stoppedKey).includes(scripts);
  }

  /** Call it before they run, then `answers` when they have let go, and `ends` when nobody can be held up by them any more. */
  starting(scripts: string): { answers(): void; ends(): void } {
    let list: string[] | undefined;
    const moveTo = (next?: string[]) => {
      if (list === next) return;
      list?.splice(list.indexOf(scripts), 1);
      next?.push(scripts);
      list = next;
      // The next card mostly brings the scripts of the one in hand: then there is nothing to write.
      const { startingNow, runningNow } = this;
      this.write(
        startingKey,
        startingNow.filter((each) => !runningNow.includes(each)),
      );
      this.write(runningKey, runningNow);
    };
    moveTo(this.startingNow);
    return { answers: () => moveTo(this.runningNow), ends: () => moveTo() };
  }

  /** No frame answers any more: the first that never did is to blame, or else the first that runs. */
  silent() {
    if (this.isAway) return;
    this.stop([...this.startingNow, ...this.runningNow].slice(0, 1));
    this.setAway(true);
    setTimeout(() => this.setAway(false), framesAwayMs);
  }

  /** They did what no card may do: it comes back without them. */
  banish(scripts: string | undefined) {
    if (!scripts || !this.mayRun(scripts)) return;
    this.stop([scripts]);
    this.setAway(true);
    setTimeout(() => this.setAway(false), framesAwayMs);
  }

  /** Whether all frames have to go for a moment. */
  readonly areFramesAway = () => this.isAway;

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };

  private setAway(isAway: boolean) {
    this.isAway = isAway;
    for (const listener of this.listeners) listener();
  }

  private stop(scripts: readonly string[]) {
    if (!scripts.length) return;
    this.write(stoppedKey, [...this.read(stoppedKey), ...scripts].slice(-mostRemembered));
  }

  private read(key: string): string[] {
    return this.preferences.getString(key)?.split("\n") ?? [];
  }

  private write(key: string, scripts: readonly string[]) {
    if (scripts.length) this.preferences.set(key, [...new Set(scripts)].join("\n"));
    else if (this.preferences.getString(key)) this.preferences.remove(key);
  }
}

export const stoppedScriptsProvider = service(
  "stoppedScriptsProvider",
  (get) => new StoppedScripts(get(preferenceStoreProvider)),
);
