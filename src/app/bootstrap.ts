import { AppLogger } from "../core/AppLogger";
import { provideDatabase } from "../core/db/appDatabaseProvider";
import { connectDatabase } from "../core/db/device/connectDatabase";
import { quarantineCollection } from "../core/db/device/quarantineCollection";
import type { AppDatabase } from "../core/db/engine/AppDatabase";
import { connectAccount } from "../core/net/connectAccount";
import { StartupTrace } from "../core/StartupTrace";
import { type Container, createContainer } from "../core/state/createContainer";
import { preferenceStoreProvider } from "../core/state/services";
import { connectSpeech } from "../features/audio/connectSpeech";
import { connectEconomy } from "../features/economy/connectEconomy";
import { openPreferenceStore } from "../platform/PreferenceStore";
import { collectionFailureProvider } from "./collectionFailureProvider";

let database: AppDatabase | undefined;
let worker: Worker | undefined;

/**
 * Starts the database worker, which does not open the collection before the first request. Call it early: a
 * worker cannot start while the page is busy rendering home for the first time.
 */
export function startDatabase(): AppDatabase {
  database ??= connectDatabase(() => {
    worker = new Worker(new URL("./collectionWorker.ts", import.meta.url), { type: "module" });
    return worker;
  });
  return database;
}

/** Moves a collection that cannot be repaired aside, and restarts the app with an empty one. */
export async function resetCollection() {
  worker?.terminate();
  await quarantineCollection(Date.now());
  location.reload();
}

/** Why the app cannot run: no https, no permission to store files, or a browser that is too old. */
export type MissingRequirement = "secureContext" | "storage" | "outdated";

export async function findMissingRequirement(): Promise<MissingRequirement | undefined> {
  if (!window.isSecureContext) return "secureContext";
  // The newest function that every screen needs.
  if (!("toSorted" in Array.prototype)) return "outdated";
  const hasFiles = "FileSystemFileHandle" in window && !!navigator.storage?.getDirectory && !!navigator.locks;
  if (!hasFiles || typeof WebAssembly !== "object" || typeof Worker !== "function") return "storage";
  // In private windows the function exists, but fails.
  return navigator.storage.getDirectory().then(
    () => undefined,
    () => "storage",
  );
}

let locking: Promise<void> | undefined;

/**
 * Takes a Web Lock, so that only one window uses the collection. The next one calls `onWait`, and waits until
 * the first is closed or left.
 */
export function lockCollection(onWait: () => void): Promise<void> {
  locking ??= new Promise((resolve) => {
    const name = "quorvale.collection";
    const untilLeft = new Promise<void>(releaseWhenLeft);
    const holdLock = () => {
      resolve();
      return untilLeft;
    };
    navigator.locks.request(name, { ifAvailable: true }, (lock) => {
      if (lock) return holdLock();
      onWait();
      const controller = navigator.serviceWorker?.controller ?? null;
      navigator.locks.request(name, async () => {
        const registration = await navigator.serviceWorker?.getRegistration();
        if ((registration?.active ?? null) === controller) return holdLock();
        // The first window has installed an update, and is restarting. This one has the old version, and leaves
        // the collection to the window that the learner sees.
        if (document.visibilityState === "visible") location.reload();
        else document.addEventListener("visibilitychange", () => location.reload(), { once: true });
        return undefined;
      });
      return undefined;
    });
  });
  return locking;
}

/**
 * Releases the lock when a link leads out of the app. Browsers keep such a page in memory for some minutes,
 * in case the learner returns. Meanwhile it must not lock the collection for other windows.
 */
function releaseWhenLeft(release: () => void) {
  window.addEventListener("pagehide", ({ persisted }) => {
    if (!persisted) return;
    worker?.terminate();
    release();
  });
  window.addEventListener("pageshow", ({ persisted }) => persisted && location.reload());
}

/** Waits for a running download of the app's files. Returns whether the service worker has them. */
function isInstalled({ installing }: ServiceWorkerRegistration): Promise<boolean> {
  if (!installing) return Promise.resolve(true);
  return new Promise((resolve) => {
    installing.addEventListener("statechange", () => resolve(installing.state !== "redundant"), {
      once: true,
    });
  });
}

const dayMs = 86_400_000;

/**
 * Registers the service worker, which downloads all files of the app. This would slow down a first start, so
 * call it when the collection is open.
 */
async function registerServiceWorker() {
  if (!import.meta.env.PROD || !navigator.serviceWorker) return;
  // Longer each time: on a full phone, each attempt downloads the same files in vain. It ends after a day, since
  // some browsers refuse every attempt, and a timer of more than 24 days would fire at once.
  for (let pauseMs = 10_000; pauseMs < dayMs; pauseMs *= 2) {
    try {
      const registration = await navigator.serviceWorker.register(`${import.meta.env.BASE_URL}sw.js`);
      if (await isInstalled(registration)) {
        // Browsers only look for a new version when the app starts, and phones may keep it open for weeks.
        document.addEventListener("visibilitychange", () => {
          if (document.visibilityState === "visible") registration.update().catch(() => {});
        });
        return;
      }
      AppLogger.info("The download of the app's files was interrupted, and is continued soon");
    } catch (error) {
      AppLogger.warning(
        "The service worker could not be registered, so the app does not work offline",
        error,
      );
    }
    // Browsers drop a first installation as soon as one file is missing. Without a retry, the app would not
    // start offline after a first visit in a weak network. Files that have arrived are not requested again.
    await new Promise((resolve) => {
      setTimeout(resolve, pauseMs);
      // After hours without a network, the pause may be longer than the network stays.
      window.addEventListener("online", resolve, { once: true });
    });
  }
}

/** Creates the container with the services of all screens. The collection opens while they are rendered. */
export function bootstrap(): Container {
  const preferences = StartupTrace.measureSync(
    "bootstrap.preferences",
    // A new object, so that all atoms read the preferences again.
    () => openPreferenceStore(() => preferenceStoreProvider.provide({ ...preferences })(container)),
    { detail: "读取本地存储" },
  );
  const database = StartupTrace.measureSync("bootstrap.appDatabase", startDatabase, {
    detail: "提前触发建库/迁移",
  });
  const opening = StartupTrace.measure("db.openAndMigrate", () => database.runSelect("SELECT 1"));
  const container = StartupTrace.measureSync("bootstrap.providerContainer", () =>
    createContainer([provideDatabase(database), preferenceStoreProvider.provide(preferences)]),
  );
  opening.catch((error) => container.set(collectionFailureProvider, error)).then(registerServiceWorker);
  connectAccount(container);
  connectEconomy(container);
  connectSpeech(container);
  return container;
}
