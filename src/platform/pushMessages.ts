/** The phone's address at the push service of its browser, with the keys for encrypting messages. */
export interface PushAddress {
  readonly endpoint: string;
  readonly p256dh: string;
  readonly auth: string;
}

/** Push messages, which reach the phone while the app is closed. */
export interface PushMessages {
  /** Whether the browser supports push messages. Otherwise, all other functions are useless. */
  canReceive(): boolean;
  /** Asks the learner, unless the permission was granted or refused before. */
  requestNotificationPermission(): Promise<boolean>;
  /**
   * Resolves when the service worker is active, which receives the messages. After the first start, it may
   * download the app for minutes. Rejects if that has failed.
   */
  waitForServiceWorker(): Promise<void>;
  /** For messages from the server with this key. Rejects if the browser cannot reach its push service. */
  subscribe(publicKey: string): Promise<PushAddress>;
  /** The current address, if there is one. */
  address(): Promise<PushAddress | undefined>;
  unsubscribe(): Promise<void>;
}

/** Browsers may never respond if they cannot reach their push service. */
function withTimeout<Result>(work: Promise<Result>): Promise<Result> {
  const timeout = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error("The browser did not respond")), 15_000),
  );
  return Promise.race([work, timeout]);
}

function addressOf(subscription: PushSubscription): PushAddress {
  const { endpoint, keys } = subscription.toJSON();
  return { endpoint: endpoint!, p256dh: keys!.p256dh!, auth: keys!.auth! };
}

function isActive(worker: ServiceWorker | null): Promise<void> {
  return new Promise((resolve, reject) => {
    const checkState = () => {
      if (worker?.state === "activated") resolve();
      else if (!worker || worker.state === "redundant") reject(new Error("The service worker did not start"));
    };
    worker?.addEventListener("statechange", checkState);
    checkState();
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
    async waitForServiceWorker() {
      const registration = await navigator.serviceWorker.getRegistration();
      if (!registration || registration.active) return;
      const newWorker = () => registration.installing ?? registration.waiting;
      // An earlier installation may have failed.
      if (!newWorker()) await registration.update();
      await isActive(newWorker());
    },
    async subscribe(publicKey) {
      const { pushManager } = await withTimeout(navigator.serviceWorker.ready);
      const options = { userVisibleOnly: true, applicationServerKey: publicKey };
      const subscription = await withTimeout(pushManager.subscribe(options)).catch(async (error) => {
        // A subscription for another server's key prevents a new one.
        const other = await pushManager.getSubscription();
        if (!(await other?.unsubscribe())) throw error;
        return withTimeout(pushManager.subscribe(options));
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
