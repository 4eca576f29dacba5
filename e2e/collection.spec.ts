import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type BrowserContext, chromium, expect, type Page, test } from "@playwright/test";
import { findChromium } from "../scripts/ensureTools.mjs";
import { skipWelcome } from "./skipWelcome";

/** The app's worker, used from a page without the app, so that the tests control when it is busy. */
interface Collection {
  run(sql: string, params?: unknown[]): Promise<number>;
  /** Each list of statements is one transaction. */
  write(statements: [sql: string, params: unknown[]][]): Promise<void>;
  /** All values, row by row. */
  select(sql: string): Promise<unknown[]>;
}
declare const collection: Collection;

let workerUrl: string;
test.beforeAll(async ({ browser, baseURL }) => {
  const page = await browser.newPage();
  const starting = page.waitForEvent("worker");
  await page.goto(baseURL as string);
  workerUrl = (await starting).url();
  await page.close();
});

/** Code that runs before the worker's own. */
const failNthFile = (count: number) => `
  const { prototype } = FileSystemFileHandle;
  const open = prototype.createSyncAccessHandle;
  let opened = 0;
  prototype.createSyncAccessHandle = function () {
    opened += 1;
    if (opened === ${count}) throw new DOMException("The disk is busy", "NotReadableError");
    return open.call(this);
  };`;

/** The worker's clock runs twenty times as fast, so that it times out early. */
const withFastClock = `
  const { now } = Date;
  const start = now();
  Date.now = () => start + 20 * (now() - start);`;

/** Writes fail from the first page of the database on. The journal has been written before. */
const withFailingWrites = `
  const { prototype } = FileSystemSyncAccessHandle;
  const { write } = prototype;
  const end = () => {
    throw new Error("Nothing is written any more");
  };
  prototype.write = function (bytes, options) {
    if (bytes.byteLength < 8192) return write.call(this, bytes, options);
    prototype.write = prototype.truncate = end;
    return end();
  };`;

async function openCollection(context: BrowserContext, prelude = ""): Promise<Page> {
  const page = await context.newPage();
  if (prelude)
    await page.route(workerUrl, async (route) => {
      const response = await route.fetch();
      await route.fulfill({ response, body: prelude + (await response.text()) });
    });
  const address = new URL("/without-the-app", workerUrl).href;
  await page.route(address, (route) =>
    route.fulfill({ contentType: "text/html", body: "<title>Test</title>" }),
  );
  await page.goto(address);
  await page.evaluate((url) => {
    const worker = new Worker(url, { type: "module" });
    const pendingRequests = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();
    let lastId = 0;
    worker.onmessage = ({ data: { id, result, failure } }) => {
      if (failure) pendingRequests.get(id)?.reject(new Error(failure.kind));
      else pendingRequests.get(id)?.resolve(result);
    };
    const sendRequest = <Result = never>(request: object) =>
      new Promise<Result>((resolve, reject) => {
        lastId += 1;
        pendingRequests.set(lastId, { resolve: resolve as never, reject });
        worker.postMessage({ id: lastId, request });
      });
    const collection: Collection = {
      run: (sql, params) => sendRequest({ kind: "run", sql, params }),
      async write(statements) {
        const transaction = await sendRequest({ kind: "begin" });
        try {
          for (const [sql, params] of statements)
            await sendRequest({ kind: "run", sql, params, transaction });
        } catch (error) {
          await sendRequest({ kind: "rollback", transaction });
          throw error;
        }
        await sendRequest({ kind: "commit", transaction });
      },
      async select(sql) {
        const { numbers, others } = await sendRequest<{ numbers: Float64Array; others: unknown[] }>({
          kind: "select",
          sql,
        });
        return Array.from(numbers, (number) => (Number.isNaN(number) ? others.shift() : number));
      },
    };
    Object.assign(window, { collection });
  }, workerUrl);
  return page;
}

const addTag = (page: Page, tag: string) =>
  page.evaluate((tag) => collection.run("INSERT INTO tags (tag, usn) VALUES (?, -1)", [tag]), tag);
const tags = (page: Page) => page.evaluate(() => collection.select("SELECT tag FROM tags ORDER BY tag"));

test("written data is still there after a reload", async ({ context }) => {
  const page = await openCollection(context);
  await addTag(page, "verbs");
  await page.close();
  expect(await tags(await openCollection(context))).toEqual(["verbs"]);
});

test("an interrupted first start can be repeated", async ({ context }) => {
  const first = await openCollection(context, withFailingWrites);
  await expect(tags(first)).rejects.toThrow();
  await first.close();
  expect(await tags(await openCollection(context))).toEqual([]);
});

test("a second tab can time out without harm, and a third one waits until the first is closed", async ({
  context,
}) => {
  const first = await openCollection(context);
  await addTag(first, "verbs");
  await expect(tags(await openCollection(context, withFastClock))).rejects.toThrow("openElsewhere");
  await addTag(first, "nouns");
  const reading = tags(await openCollection(context));
  await first.close();
  expect(await reading).toEqual(["nouns", "verbs"]);
});

test("files that cannot be opened for a while are not lost", async ({ context }) => {
  const page = await openCollection(context);
  await addTag(page, "verbs");
  await page.close();
  for (const failing of [3, 8, 10, 13]) {
    const unlucky = await openCollection(context, failNthFile(failing));
    await expect(tags(unlucky)).rejects.toThrow("other");
    await unlucky.close();
  }
  expect(await tags(await openCollection(context))).toEqual(["verbs"]);
});

test("a first start that was interrupted after its first file is completed by the next one", async ({
  context,
}) => {
  const page = await openCollection(context);
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle("collection", { create: true });
    const files = await folder.getDirectoryHandle(".opaque", { create: true });
    await files.getFileHandle("first", { create: true });
  });
  await addTag(page, "verbs");
  expect(await tags(page)).toEqual(["verbs"]);
});

test("a write that does not fit on the disk fails with an error, and other data is kept", async ({
  context,
}) => {
  const page = await openCollection(context);
  await addTag(page, "verbs");
  const { origin } = new URL(workerUrl);
  const browser = await context.newCDPSession(page);
  const { usage } = await browser.send("Storage.getUsageAndQuota", { origin });
  await browser.send("Storage.overrideQuotaForOrigin", { origin, quotaSize: usage + 300_000 });
  const addMuch = () =>
    page.evaluate(() =>
      collection.write(
        Array.from({ length: 6 }, (_, number) => [
          "INSERT INTO tags (tag, usn, config) VALUES (?, -1, ?)",
          [`large ${number}`, "x".repeat(200_000)],
        ]),
      ),
    );
  await expect(addMuch()).rejects.toThrow("full");
  expect(await tags(page)).toEqual(["verbs"]);
  await browser.send("Storage.overrideQuotaForOrigin", { origin });
  await addMuch();
  expect(await tags(page)).toHaveLength(7);
});

test("a deck can be deleted on a full disk", async ({ context }) => {
  const before = await openCollection(context);
  await before.evaluate(async () => {
    const count = "WITH RECURSIVE count (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM count WHERE n < 2000)";
    await collection.write([
      [
        "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'Verbs', 0, -1, x'', x'')",
        [],
      ],
      [
        `${count} INSERT INTO cards SELECT n, n, 5, 0, 0, -1, 0, 0, n, 0, 2500, 0, 0, 0, 0, 0, 0, '' FROM count`,
        [],
      ],
    ]);
    await collection.run("PRAGMA wal_checkpoint(TRUNCATE)");
  });
  await before.close();

  const app = await context.newPage();
  await skipWelcome(app);
  const { href, origin } = new URL("/", workerUrl);
  await app.goto(href);
  await app.getByRole("button", { name: "Library" }).click();
  // The disk space for deletions is reserved a few seconds after the start.
  const reservedSize = () =>
    app.evaluate(async () => {
      const root = await navigator.storage.getDirectory();
      const handle = await root.getFileHandle("spare.room").catch(() => undefined);
      return (await handle?.getFile())?.size;
    });
  await expect.poll(reservedSize).toBeGreaterThan(0);
  const browser = await context.newCDPSession(app);
  const usage = async () => (await browser.send("Storage.getUsageAndQuota", { origin })).usage;
  // The browser updates its count with a delay.
  await expect.poll(usage).toBeGreaterThan((await reservedSize())!);
  await browser.send("Storage.overrideQuotaForOrigin", { origin, quotaSize: await usage() });

  // The app must also start on a full disk.
  await app.reload();
  await app.getByRole("button", { name: "Library" }).click();
  await app.getByRole("button", { name: "More for Verbs" }).click();
  await app.getByText("Delete Deck").click();
  await app.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect(app.getByText("Verbs", { exact: true }).filter({ visible: true })).toHaveCount(0);
});

/** The length of the header that the SQLite package adds to each file, in bytes. */
const fileHeader = 4096;

/** Flips some bits in each of SQLite's files. Doing it again restores them. */
async function flipBits(page: Page, place: { at: number; length: number; bits: number }) {
  await page.evaluate(
    async ({ fileHeader, at, length, bits }) => {
      const visit = async (folder: FileSystemDirectoryHandle) => {
        for await (const entry of folder.values()) {
          if (entry.kind === "directory") {
            await visit(entry as FileSystemDirectoryHandle);
            continue;
          }
          const handle = entry as FileSystemFileHandle;
          if (entry.name === "begun" || (await handle.getFile()).size <= fileHeader) continue;
          let writable: FileSystemWritableFileStream | undefined;
          // A page that was just closed may still lock the file.
          while (!writable) writable = await handle.createWritable().catch(() => undefined);
          const bytes = new Uint8Array(await (await handle.getFile()).arrayBuffer());
          for (let byte = at; byte < at + length; byte += 1) bytes[byte] = (bytes[byte] as number) ^ bits;
          await writable.write(bytes);
          await writable.close();
        }
      };
      await visit(await (await navigator.storage.getDirectory()).getDirectoryHandle("collection"));
    },
    { fileHeader, ...place },
  );
}

test("a collection whose files have lost their names is restored, including the last write", async ({
  context,
}) => {
  const filesPage = await openCollection(context);
  const places = {
    name: { at: 3, length: 1, bits: 1 },
    flags: { at: 514, length: 1, bits: 1 },
    digest: { at: 518, length: 1, bits: 128 },
    rest: { at: 2000, length: 1, bits: 1 },
    all: { at: 0, length: fileHeader, bits: 85 },
  };
  const written: string[] = [];
  for (const [tag, place] of Object.entries(places)) {
    const page = await openCollection(context);
    await addTag(page, tag);
    await page.close();
    written.push(tag);
    await flipBits(filesPage, place);
    const next = await openCollection(context);
    expect(await tags(next)).toEqual(written.toSorted());
    await next.close();
  }
});

test("a collection that cannot be repaired is reported as damaged, and its file stays unchanged", async ({
  context,
}) => {
  const before = await openCollection(context);
  await addTag(before, "verbs");
  await before.evaluate(() => collection.run("PRAGMA wal_checkpoint(TRUNCATE)"));
  await before.close();
  const filesPage = await openCollection(context);
  // Deletes the copy of the schema table, which would repair the collection. Slow machines have one by now.
  await filesPage.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle("collection");
    await folder.removeEntry("begun").catch(() => {});
  });
  const startOfDatabase = { at: fileHeader, length: 100, bits: 255 };
  await flipBits(filesPage, startOfDatabase);

  const app = await context.newPage();
  await skipWelcome(app);
  await app.goto(new URL("/", workerUrl).href);
  await expect(app.getByText("Your cards cannot be opened")).toBeVisible();
  await app.getByRole("button", { name: "Retry" }).click();
  await expect(app.getByText("file is not a database")).toBeVisible();
  await app.close();

  await flipBits(filesPage, startOfDatabase);
  expect(await tags(filesPage)).toEqual(["verbs"]);
});

/** The contents of all backups of damaged collections. */
const readBackups = (page: Page) =>
  page.evaluate(async () => {
    const copies: string[] = [];
    for await (const [name, folder] of (await navigator.storage.getDirectory()).entries()) {
      if (!name.startsWith("damaged.")) continue;
      const copy = (folder as FileSystemDirectoryHandle).getFileHandle("collection.sqlite");
      const handle = await copy.catch(() => undefined);
      if (handle) copies.push(await (await handle.getFile()).text());
    }
    return copies;
  });

test("a damaged schema table is repaired without a message, even if the database header is lost", async ({
  context,
}) => {
  const before = await openCollection(context);
  await addTag(before, "verbs");
  // The schema table is copied in the background.
  const copySize = () =>
    before.evaluate(async () => {
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle("collection");
      const handle = await folder.getFileHandle("begun").catch(() => undefined);
      return (await handle?.getFile())?.size;
    });
  await expect.poll(copySize).toBeGreaterThan(0);
  await before.evaluate(() => collection.run("PRAGMA wal_checkpoint(TRUNCATE)"));
  await before.close();
  const filesPage = await openCollection(context);
  await flipBits(filesPage, { at: fileHeader + 100, length: 8092, bits: 255 });
  const next = await openCollection(context);
  expect(await tags(next)).toEqual(["verbs"]);
  await next.evaluate(() => collection.run("PRAGMA wal_checkpoint(TRUNCATE)"));
  await next.close();
  expect(await readBackups(filesPage)).toEqual([]);

  await flipBits(filesPage, { at: 0, length: fileHeader + 4096, bits: 255 });
  expect(await tags(filesPage)).toEqual(["verbs"]);
  expect(await readBackups(filesPage)).toEqual([expect.stringContaining("verbs")]);
});

const pictures = (page: Page) =>
  page.evaluate(async () => {
    const names: string[] = [];
    const root = await navigator.storage.getDirectory();
    for await (const name of (await root.getDirectoryHandle("collection.media")).keys()) names.push(name);
    return names;
  });

/** Opens the library of a collection with one deck, whose only card is damaged. */
async function openDamagedLibrary(context: BrowserContext) {
  const before = await openCollection(context);
  const [page, pageSize] = (await before.evaluate(async () => {
    await collection.write([
      [
        "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'Verbs', 0, -1, x'', x'')",
        [],
      ],
      ["INSERT INTO cards VALUES (1, 1, 5, 0, 0, -1, 0, 0, 1, 0, 2500, 0, 0, 0, 0, 0, 0, '')", []],
    ]);
    await collection.run("PRAGMA wal_checkpoint(TRUNCATE)");
    return collection.select(
      "SELECT rootpage, page_size FROM sqlite_master, pragma_page_size WHERE name = 'cards'",
    );
  })) as [number, number];
  await before.close();
  const start = fileHeader + (page - 1) * pageSize;
  await flipBits(await openCollection(context), { at: start, length: pageSize, bits: 255 });

  const app = await context.newPage();
  await skipWelcome(app);
  await app.goto(new URL("/", workerUrl).href);
  const library = app.getByRole("button", { name: "Library" });
  const notice = app.getByRole("dialog", { name: "Some of your cards are damaged" });
  await library.click();
  return { app, library, notice };
}

test("damage within the collection is reported, and the learner can continue with the rest", async ({
  context,
}) => {
  const { app, library, notice } = await openDamagedLibrary(context);
  await notice.getByRole("button", { name: "Keep the Rest" }).click();
  await expect(app.getByText('"Verbs" has no cards yet')).toBeVisible();
  await library.click();
  await expect(app.getByText("Verbs", { exact: true }).filter({ visible: true })).toBeVisible();
  await expect(notice).toBeHidden();

  // The backup still has the collection as it was.
  const [copy] = await readBackups(app);
  expect(copy).toMatch(/^SQLite format 3.*Verbs/s);
});

test("an emptied collection is not mistaken for a first start", async ({ context }) => {
  const before = await openCollection(context);
  await addTag(before, "verbs");
  // The marker file is written in the background.
  const isMarked = () =>
    before.evaluate(async () => {
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle("collection");
      for await (const name of folder.keys()) if (name === "begun") return true;
      return false;
    });
  await expect.poll(isMarked).toBe(true);
  await before.close();
  const filesPage = await openCollection(context);
  const app = await context.newPage();
  await skipWelcome(app);
  for (const size of [fileHeader, 0]) {
    await filesPage.evaluate(async (size) => {
      const root = await navigator.storage.getDirectory();
      const folder = await (await root.getDirectoryHandle("collection")).getDirectoryHandle(".opaque");
      for await (const handle of folder.values()) {
        let file: FileSystemWritableFileStream | undefined;
        const options = { keepExistingData: true };
        while (!file)
          file = await (handle as FileSystemFileHandle).createWritable(options).catch(() => undefined);
        await file.truncate(size);
        await file.close();
      }
    }, size);
    await app.goto(new URL("/", workerUrl).href);
    await expect(app.getByText("Your cards cannot be opened")).toBeVisible();
    if (size > 0) await app.goto("about:blank");
  }
  app.once("dialog", (question) => question.accept());
  await app.getByRole("button", { name: "Start Over" }).click();
  await expect(app.getByText("Start with your first deck")).toBeVisible();
});

test("a learner with a damaged collection can start again with an empty one", async ({ context }) => {
  const { app, notice } = await openDamagedLibrary(context);
  await notice.getByRole("button", { name: "Start Over" }).click();
  await app.getByRole("dialog", { name: "Start Over" }).getByRole("button", { name: "Start Over" }).click();
  await expect(app.getByText("Start with your first deck")).toBeVisible();
});

test("an interrupted reset of a damaged collection leaves no cards without their pictures", async ({
  context,
}) => {
  const { app, notice } = await openDamagedLibrary(context);
  await app.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const media = await root.getDirectoryHandle("collection.media", { create: true });
    await media.getFileHandle("cat.png", { create: true });
    const { prototype } = FileSystemFileHandle as unknown as {
      prototype: { move(...to: unknown[]): unknown };
    };
    const { move } = prototype;
    prototype.move = function (...to) {
      prototype.move = () => new Promise(() => document.body.append("Stopped"));
      return move.apply(this, to);
    };
  });
  await notice.getByRole("button", { name: "Start Over" }).click();
  await app.getByRole("dialog", { name: "Start Over" }).getByRole("button", { name: "Start Over" }).click();
  await expect(app.getByText("Stopped")).toBeAttached();
  expect(await pictures(app)).toEqual(["cat.png"]);
});

test.describe("when the browser is killed", () => {
  let profile: string;
  let browserProcess: ChildProcess | undefined;
  let disconnection: Promise<unknown> | undefined;

  test.beforeEach(async () => {
    profile = await mkdtemp(join(tmpdir(), "collection-"));
  });
  test.afterEach(async () => {
    await kill();
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  });

  async function start(): Promise<BrowserContext> {
    const options = [
      "--headless=new",
      "--no-sandbox",
      "--remote-debugging-port=0",
      `--user-data-dir=${profile}`,
    ];
    const browser = spawn(findChromium() as string, options, {
      detached: true,
      stdio: ["ignore", "ignore", "pipe"],
    });
    browserProcess = browser;
    const address = await new Promise<string>((resolve) => {
      let output = "";
      browser.stderr.on("data", (text) => {
        output += text;
        const found = /listening on (ws:\S+)/.exec(output)?.[1];
        if (found) resolve(found);
      });
    });
    const connection = await chromium.connectOverCDP(address);
    disconnection = new Promise((resolve) => connection.once("disconnected", resolve));
    const [context] = connection.contexts();
    return context as BrowserContext;
  }

  /** Kills all processes of the browser, as a phone does when it needs memory. */
  async function kill() {
    const browser = browserProcess;
    browserProcess = undefined;
    if (!browser?.pid || browser.exitCode !== null || browser.signalCode) return;
    // While the old browser is running, a new one hands its work over to it and exits.
    const ended = once(browser, "exit");
    process.kill(-browser.pid, "SIGKILL");
    // Playwright has to notice the end, or the next test would look for the old pages.
    await Promise.all([ended, disconnection]);
  }

  /**
   * Saves batches of notes until the browser is killed. Each one starts after the report about the previous
   * one, so at most one is saved without a report.
   */
  async function keepWriting(page: Page, first: number, onSaved: (batch: number) => void) {
    await page.exposeFunction("onSaved", onSaved);
    return page.evaluate(async (first) => {
      const { onSaved } = window as unknown as { onSaved(batch: number): Promise<void> };
      for (let batch = first; ; batch += 1) {
        const notes = Array.from({ length: 40 }, (_, note): [string, unknown[]] => [
          "INSERT INTO user_notes (nid, content, created_at, updated_at) VALUES (?, ?, 0, 0)",
          [batch, `${note} `.repeat(500)],
        ]);
        await collection.write(notes);
        await onSaved(batch);
      }
    }, first);
  }

  /** Waits until all changes of settings are on the disk: the browser commits transactions in their order. */
  const waitForSettings = (page: Page) =>
    page.evaluate(
      () =>
        new Promise<void>((resolve) => {
          const opening = indexedDB.open("preferences");
          opening.onsuccess = () => {
            const [table] = opening.result.objectStoreNames;
            const transaction = opening.result.transaction(table!, "readwrite", { durability: "strict" });
            transaction.oncomplete = () => resolve();
          };
        }),
    );

  test("a setting that was just changed is kept", async () => {
    const openApp = async () => {
      const page = await (await start()).newPage();
      // Skips the film before the start page.
      await page.emulateMedia({ reducedMotion: "reduce" });
      await page.goto(new URL("/", workerUrl).href);
      return page;
    };
    let page = await openApp();
    await page.getByRole("checkbox").check();
    await page.getByRole("button", { name: "Dive into the Knowledge Sea" }).click();
    await page.getByRole("button", { name: "Me", exact: true }).click();
    await page.getByRole("radio", { name: "Natural" }).click();
    await waitForSettings(page);
    await kill();

    page = await openApp();
    await expect(page.getByRole("button", { name: "Me", exact: true })).toBeVisible();
    await expect(page.locator("html")).toHaveAttribute("data-theme", "natural");
  });

  test("all completed transactions are kept, and no partial ones", async () => {
    let page = await openCollection(await start());
    let saved = 0;
    for (const waitMs of [100, 600]) {
      const before = saved;
      const writing = keepWriting(page, saved + 1, (batch) => {
        saved = batch;
      });
      writing.catch(() => {});
      await expect.poll(() => saved).toBeGreaterThan(before);
      await page.waitForTimeout(waitMs);
      await kill();
      await expect(writing).rejects.toThrow();

      page = await openCollection(await start());
      const values = await page.evaluate(() =>
        collection.select("SELECT nid AS batch, count(*) FROM user_notes GROUP BY nid ORDER BY nid"),
      );
      const batches = values.length / 2;
      expect(values).toEqual(Array.from({ length: batches }, (_, index) => [index + 1, 40]).flat());
      // The last batch may have been saved, but not reported.
      expect([saved, saved + 1]).toContain(batches);
      const check = await page.evaluate(() => collection.select("PRAGMA integrity_check"));
      expect(check).toEqual(["ok"]);
      saved = batches;
    }
  });
});
