import { service } from "../../core/state/service";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import type { Clock } from "../../platform/Clock";
import type { PreferenceStore } from "../../platform/PreferenceStore";

const keys = { server: "app_clock_server_ms", local: "app_clock_local_ms", steady: "app_clock_monotonic_ms" };

interface AppClockGround {
  store: PreferenceStore;
  /** What the phone says; the learner can set it. */
  device: Clock;
  /** Milliseconds that nobody can set, counted from some moment. They may stand still while the phone sleeps. */
  steadyNow: () => number;
}

/** Time that follows the server's clock once it is known, so that setting the phone's own clock brings no new day. */
export class AppClock implements Clock {
  private isSteady = false;

  constructor(private readonly ground: AppClockGround) {}

  now(): number {
    const { store, device, steadyNow } = this.ground;
    const server = store.getNumber(keys.server) ?? 0;
    const local = store.getNumber(keys.local) ?? 0;
    const steady = store.getNumber(keys.steady);
    if (server < 1 || local < 1) return device.now();
    if (this.isSteady && steady !== undefined) return server + steadyNow() - steady;
    return server + Math.max(0, device.now() - local);
  }

  recordServerTime(serverMs: number) {
    const { store, device, steadyNow } = this.ground;
    store.set(keys.server, Math.trunc(serverMs));
    store.set(keys.local, device.now());
    store.set(keys.steady, steadyNow());
    this.isSteady = true;
  }

  /** The phone may have slept: until the server is asked again, only its own clock knows for how long. */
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
