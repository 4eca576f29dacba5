import { service } from "../../../../../../core/state/service";
import { preferenceStoreProvider } from "../../../../../../core/state/services";
import type { PreferenceStore } from "../../../../../../platform/PreferenceStore";

const startingKey = "card_scripts_starting";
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

  constructor(private readonly preferences: PreferenceStore) {
    // Where the app shares that process too, it stood still and was closed: what was starting then has done it.
    this.stop(this.read(startingKey));
    preferences.remove(startingKey);
  }

  mayRun(scripts: string | undefined): boolean {
    return !scripts || !this.read(stoppedKey).includes(scripts);
  }

  /** Call it before they run, and what it returns when they have let go. */
  starting(scripts: string): () => void {
    this.write(startingKey, [...this.read(startingKey), scripts]);
    let isStarting = true;
    return () => {
      if (!isStarting) return;
      isStarting = false;
      const others = this.read(startingKey);
      const index = others.indexOf(scripts);
      if (index >= 0) this.write(startingKey, others.toSpliced(index, 1));
    };
  }

  /** A frame does not answer: the first that never did is to blame, or else the one that has these scripts. */
  silent(scripts: string) {
    if (this.isAway) return;
    this.stop([this.read(startingKey)[0] ?? scripts]);
    this.preferences.remove(startingKey);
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
    this.write(stoppedKey, [...new Set([...this.read(stoppedKey), ...scripts])].slice(-mostRemembered));
  }

  private read(key: string): string[] {
    return this.preferences.getString(key)?.split("\n") ?? [];
  }

  private write(key: string, scripts: readonly string[]) {
    if (scripts.length) this.preferences.set(key, scripts.join("\n"));
    else this.preferences.remove(key);
  }
}

export const stoppedScriptsProvider = service(
  "stoppedScriptsProvider",
  (get) => new StoppedScripts(get(preferenceStoreProvider)),
);
