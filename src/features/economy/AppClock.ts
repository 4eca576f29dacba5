import { service } from "../../core/state/service";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import type { Clock } from "../../platform/Clock";
import type { PreferenceStore } from "../../platform/PreferenceStore";

const keys = { server: "app_clock_server_ms", local: "app_clock_local_ms", steady: "app_clock_monotonic_ms" };

interface AppClockSources {
  store: PreferenceStore;
  /** The phone's own clock, which the learner can change. */
  device: Clock;
  /** A monotonic clock in milliseconds, which nobody can change. It may stop while the phone sleeps. */
  steadyNow: () => number;
}

/** Follows the server's time once it is known, so that changing the phone's clock starts no new day. */
export class AppClock implements Clock {
  private isSteady = false;

  constructor(private readonly sources: AppClockSources) {}

  now(): number {
    const { store, device, steadyNow } = this.sources;
    const server = store.getNumber(keys.server) ?? 0;
    const local = store.getNumber(keys.local) ?? 0;
    const steady = store.getNumber(keys.steady);
    if (server < 1 || local < 1) return device.now();
    if (this.isSteady && steady !== undefined) return server + steadyNow() - steady;
    return server + Math.max(0, device.now() - local);
  }

  recordServerTime(serverMs: number) {
    const { store, device, steadyNow } = this.sources;
    store.set(keys.server, Math.trunc(serverMs));
    store.set(keys.local, device.now());
    store.set(keys.steady, steadyNow());
    this.isSteady = true;
  }

  /**
   * Call it when the learner returns to the app. The phone may have slept, so only its own clock tells how
   * much time has passed, until the next response of the server.
   */
  onReturn() {
    this.isSteady = false;
  }
}

export const appClockProvider = service(
  "appClockProvider",
  (get) =>
    new AppClock({
      store: get(preferenceStoreProvider),
      device: get(clockProvider),
      steadyNow: () => performance.now(),
    }),
);
