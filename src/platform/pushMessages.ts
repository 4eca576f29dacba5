/** Where the push service of this browser's maker takes messages for this phone, and how to encrypt them for it alone. */
export interface PushAddress {
  readonly endpoint: string;
  readonly p256dh: string;
  readonly auth: string;
}

/** Messages that reach the phone while the app is closed. */
export interface PushMessages {
  /** False where the browser shows none; then nothing else here can work. */
  canReceive(): boolean;
  /** Asks the learner, unless that is settled already. */
  requestNotificationPermission(): Promise<boolean>;
  /**
   * Settles when the app's worker is there, which receives the messages. On a first day it is still fetching the app, which
   * may take minutes; fails where that has failed.
   */
  prepared(): Promise<void>;
  /** For messages of whoever holds the key. Fails where the browser reaches no push service. */
  subscribe(publicKey: string): Promise<PushAddress>;
  /** The address that holds now, if there is one. */
  address(): Promise<PushAddress | undefined>;
  unsubscribe(): Promise<void>;
}

/** A browser that reaches no push service may keep silent for ever. */
function inTime<Result>(work: Promise<Result>): Promise<Result> {
  const patience = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error("The browser did not answer")), 15_000),
  );
  return Promise.race([work, patience]);
}

function addressOf(subscription: PushSubscription): PushAddress {
  const { endpoint, keys } = subscription.toJSON();
  return { endpoint: endpoint!, p256dh: keys!.p256dh!, auth: keys!.auth! };
}

function isActive(worker: ServiceWorker | null): Promise<void> {
  return new Promise((resolve, reject) => {
    const look = () => {
      if (worker?.state === "activated") resolve();
      else if (!worker || worker.state === "redundant") reject(new Error("The app's worker did not start"));
    };
    worker?.addEventListener("statechange", look);
    look();
  });
}

export function devicePushMessages(): PushMessages {
  async function current() {
    const registration = await navigator.serviceWorker?.getRegistration();
    return (await registration?.pushManager?.getSubscription()) ?? undefined;
  }
  return {
    canReceive: () =>
      "serviceWorker" in navigator && "PushManager" in window && typeof Notification === "function",
    async requestNotificationPermission() {
      if (typeof Notification !== "function") return false;
      return Notification.permission === "granted" || (await Notification.requestPermission()) === "granted";
    },
    async prepared() {
      const registration = await navigator.serviceWorker.getRegistration();
      if (!registration || registration.active) return;
      const present = () => registration.installing ?? registration.waiting;
      // An earlier attempt may have failed.
      if (!present()) await registration.update();
      await isActive(present());
    },
    async subscribe(publicKey) {
      const { pushManager } = await inTime(navigator.serviceWorker.ready);
      const options = { userVisibleOnly: true, applicationServerKey: publicKey };
      const subscription = await inTime(pushManager.subscribe(options)).catch(async (error) => {
        // One for the key of another server stands in the way.
        const other = await pushManager.getSubscription();
        if (!(await other?.unsubscribe())) throw error;
        return inTime(pushManager.subscribe(options));
      });
      return addressOf(subscription);
    },
    async address() {
      const subscription = await current();
      return subscription && addressOf(subscription);
    },
    async unsubscribe() {
      await (await current())?.unsubscribe();
    },
  };
}
