import { AppLogger } from "../core/AppLogger";
import { provideDatabase } from "../core/db/appDatabaseProvider";
import { connectDatabase } from "../core/db/device/connectDatabase";
import { putCollectionAside } from "../core/db/device/putCollectionAside";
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
let thread: Worker | undefined;

/**
 * Starts the thread of the database, which touches the collection only when it is asked for something. It needs the page to
 * come to life: while home is drawn for the first time, it could not.
 */
export function startDatabase(): AppDatabase {
  database ??= connectDatabase(() => {
    thread = new Worker(new URL("./collectionWorker.ts", import.meta.url), { type: "module" });
    return thread;
  });
  return database;
}

/** For a collection that stays damaged. The app starts with an empty one. */
export async function beginAnew() {
  thread?.terminate();
  await putCollectionAside(Date.now());
  location.reload();
}

/** What this browser, or the way the page was opened, does not give us. */
export type MissingGround = "secureContext" | "storage" | "outdated";

export async function findMissingGround(): Promise<MissingGround | undefined> {
  if (!window.isSecureContext) return "secureContext";
  // The youngest of what every screen stands on.
  if (!("toSorted" in Array.prototype)) return "outdated";
  const hasFiles = "FileSystemFileHandle" in window && !!navigator.storage?.getDirectory && !!navigator.locks;
  if (!hasFiles || typeof WebAssembly !== "object" || typeof Worker !== "function") return "storage";
  // Private windows have the function, and refuse the files.
  return navigator.storage.getDirectory().then(
    () => undefined,
    () => "storage",
  );
}

let holding: Promise<void> | undefined;

/** One page at a time holds the collection, until it is closed or left; the next one waits here. */
export function holdCollection(onWait: () => void): Promise<void> {
  holding ??= new Promise((resolve) => {
    const name = "quorvale.collection";
    const untilLeft = new Promise<void>(letGoWhenLeft);
    const hold = () => {
      resolve();
      return untilLeft;
    };
    navigator.locks.request(name, { ifAvailable: true }, (lock) => {
      if (lock) return hold();
      onWait();
      navigator.locks.request(name, hold);
      return undefined;
    });
  });
  return holding;
}

/**
 * Where a link leads out of the app, browsers keep its page for some minutes, in case the learner comes back. It is not seen
 * meanwhile, and must not keep the cards from another window.
 */
function letGoWhenLeft(letGo: () => void) {
  window.addEventListener("pagehide", ({ persisted }) => {
    if (!persisted) return;
    thread?.terminate();
    letGo();
  });
  window.addEventListener("pageshow", ({ persisted }) => persisted && location.reload());
}

/** Fetches and stores all files of the app, which would hold up a first start. */
function keepForOffline() {
  if (!import.meta.env.PROD) return;
  navigator.serviceWorker
    ?.register(`${import.meta.env.BASE_URL}sw.js`)
    .then((registration) => {
      // The browser looks for a new version when the app starts. Phones may keep it open for weeks.
      document.addEventListener("visibilitychange", () => {
        if (document.visibilityState === "visible") registration.update().catch(() => {});
      });
    })
    .catch((error) => AppLogger.warning("The app cannot start without a network", error));
}

/** Makes the container with everything that the screens stand on. The collection opens while they are drawn. */
export function bootstrap(): Container {
  const preferences = StartupTrace.measureSync(
    "bootstrap.preferences",
    // A new object, so that everybody reads again.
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
  opening.catch((error) => container.set(collectionFailureProvider, error)).then(keepForOffline);
  connectAccount(container);
  connectEconomy(container);
  connectSpeech(container);
  return container;
}
