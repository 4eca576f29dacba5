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
  /** For messages of whoever holds the key. Fails where the browser reaches no push service. */
  subscribe(publicKey: string): Promise<PushAddress>;
  /** The address that holds now, if there is one. */
  address(): Promise<PushAddress | undefined>;
  unsubscribe(): Promise<void>;
}

/** On the very first visit the worker behind the page is still on its way. */
function activeRegistration(): Promise<ServiceWorkerRegistration> {
  const patience = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error("The service worker did not start")), 15_000),
  );
  return Promise.race([navigator.serviceWorker.ready, patience]);
}

function addressOf(subscription: PushSubscription): PushAddress {
  const { endpoint, keys } = subscription.toJSON();
  return { endpoint: endpoint!, p256dh: keys!.p256dh!, auth: keys!.auth! };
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
    async subscribe(publicKey) {
      const { pushManager } = await activeRegistration();
      const options = { userVisibleOnly: true, applicationServerKey: publicKey };
      const subscription = await pushManager.subscribe(options).catch(async (error) => {
        // One for the key of another server stands in the way.
        const other = await pushManager.getSubscription();
        if (!(await other?.unsubscribe())) throw error;
        return pushManager.subscribe(options);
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
