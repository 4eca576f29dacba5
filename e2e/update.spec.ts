import { createServer, type Server } from "node:http";
import { expect, type Page, test } from "@playwright/test";
import { news } from "../server/version/news";
import { skipWelcome } from "./skipWelcome";

test.use({ serviceWorkers: "allow" });

/** A proxy between the phone and the server, like in a hotel's network. */
let proxy: Server | undefined;
test.afterEach(() => {
  proxy?.closeAllConnections();
  proxy?.close();
});

/** Returns the state of the new service worker: "installed", or "redundant" if a file could not be stored. */
const downloadUpdate = (page: Page) =>
  page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready;
    const ended = new Promise<string>((resolve) =>
      registration.addEventListener("updatefound", () => {
        const worker = registration.installing!;
        worker.addEventListener("statechange", () => resolve(worker.state));
      }),
    );
    await registration.update();
    return ended;
  });

test("the app stays unchanged if a proxy answers an update with a page of its own", async ({
  page,
  baseURL,
}) => {
  let isLoginPageShown = false;
  const server = createServer(async (request, response) => {
    const answer = await fetch(new URL(request.url ?? "/", baseURL));
    const type = answer.headers.get("content-type") ?? "";
    // Browsers themselves refuse a page instead of a worker's script.
    if (isLoginPageShown && !/^\/\w+\.js$/.test(request.url ?? "")) {
      response.writeHead(200, { "Content-Type": "text/html" }).end("<h1>Welcome to our network</h1>");
      return;
    }
    response.writeHead(answer.status, { "Content-Type": type });
    if (request.url !== "/sw.js") return response.end(Buffer.from(await answer.arrayBuffer()));
    // The service worker of the next version, in which the app's page has changed.
    const worker = await answer.text();
    response.end(isLoginPageShown ? worker.replace(/\w+(?=","url":"index\.html")/, "new") : worker);
  });
  proxy = server;
  await new Promise<void>((resolve) => server.listen(0, "localhost", resolve));
  const { port } = server.address() as { port: number };

  await page.goto(`http://localhost:${port}/`);
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  isLoginPageShown = true;
  expect(await downloadUpdate(page)).toBe("redundant");
  await page.reload();
  await expect(page.getByRole("button", { name: "Dive into the Knowledge Sea" })).toBeVisible();
});

test("an update that does not fit on a full phone leaves the free space to the cards", async ({
  page,
  context,
  baseURL,
}) => {
  let isNew = false;
  const server = createServer(async (request, response) => {
    const answer = await fetch(new URL(request.url ?? "/", baseURL));
    response.writeHead(answer.status, { "Content-Type": answer.headers.get("content-type") ?? "" });
    const body = Buffer.from(await answer.arrayBuffer());
    // In the next version, all sounds and pictures have changed, and one file is too large.
    if (isNew && request.url === "/sw.js")
      response.end(body.toString().replace(/(?<="revision":")\w+/g, "new"));
    else response.end(isNew && request.url === "/manifest.webmanifest" ? Buffer.alloc(5_000_000) : body);
  });
  proxy = server;
  await new Promise<void>((resolve) => server.listen(0, "localhost", resolve));
  const origin = `http://localhost:${(server.address() as { port: number }).port}`;
  await page.goto(origin);
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  isNew = true;
  const countFiles = () =>
    page.evaluate(async () => {
      const files = await Promise.all(
        (await caches.keys()).map(async (name) => (await caches.open(name)).keys()),
      );
      return files.flat().length;
    });
  const fileCount = await countFiles();
  const { usage = 0 } = await page.evaluate(() => navigator.storage.estimate());
  const browser = await context.newCDPSession(page);
  await browser.send("Storage.overrideQuotaForOrigin", { origin, quotaSize: usage + 3_000_000 });
  expect(await downloadUpdate(page)).toBe("redundant");
  expect(await countFiles()).toBe(fileCount);
});

test("a new version shows its changes, and is installed when the learner wants it", async ({
  page,
  context,
  baseURL,
}) => {
  let isNew = false;
  let finishDownload = () => {};
  const downloaded = new Promise<void>((resolve) => {
    finishDownload = resolve;
  });
  const server = createServer(async (request, response) => {
    const body: Buffer[] = [];
    for await (const part of request) body.push(part as Buffer);
    const answer = await fetch(new URL(request.url ?? "/", baseURL), {
      method: request.method,
      headers: Object.entries(request.headers).filter(
        ([name]) => !/^(host|connection|content-length)$/.test(name),
      ) as [string, string][],
      body: body.length > 0 ? Buffer.concat(body) : undefined,
    });
    response.writeHead(answer.status, { "Content-Type": answer.headers.get("content-type") ?? "" });
    if (request.url?.startsWith("/index.html") && isNew) await downloaded;
    if (request.url === "/sw.js" && isNew)
      return response.end((await answer.text()).replace(/\w+(?=","url":"index\.html")/, "new"));
    if (!request.url?.includes("/version/check") || !isNew)
      return response.end(Buffer.from(await answer.arrayBuffer()));
    const { data } = await answer.json();
    const newVersion = { has_update: true, latest_version: "9.9.9", latest_build: 99_999_999 };
    response.end(JSON.stringify({ code: 0, message: "", data: { ...data, ...newVersion } }));
  });
  proxy = server;
  await new Promise<void>((resolve) => server.listen(0, "localhost", resolve));
  await skipWelcome(context);
  // The app also checks by itself after its start. The dialog of that check would cover the button.
  const firstCheck = page.waitForResponse(/version\/check/);
  await page.goto(`http://localhost:${(server.address() as { port: number }).port}/`);
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  await firstCheck;
  const me = page.getByRole("button", { name: "Me", exact: true });
  await me.tap();
  const update = page.getByRole("button", { name: "Update", exact: true });
  await update.tap();
  await expect(page.getByText("You have the latest version")).toBeVisible();

  isNew = true;
  await update.tap();
  const dialog = page.getByRole("dialog");
  await expect(dialog).toContainText("v9.9.9 (99999999)");
  await expect(dialog).toContainText(news.en.split("\n")[0]!);
  await dialog.getByRole("button", { name: "Later" }).tap();
  await expect(dialog).toBeHidden();

  await update.tap();
  await dialog.getByRole("button", { name: "Update Now" }).tap();
  // During a slow download, the learner goes on. The restart waits until that is finished.
  await page.getByRole("button", { name: "Settings" }).tap();
  const limit = page.getByRole("slider", { name: "Daily New Cards Limit" });
  await limit.waitFor();
  finishDownload();
  await page.waitForFunction(async () => (await navigator.serviceWorker.getRegistration())?.waiting);
  await expect(limit).toBeVisible();
  const second = await context.newPage();
  await second.goto(page.url());
  await expect(second.getByText("The app is open elsewhere")).toBeVisible();
  const hidden = await context.newPage();
  await hidden.addInitScript(() => {
    const isHidden = !sessionStorage.isShown;
    Object.defineProperty(document, "visibilityState", { get: () => (isHidden ? "hidden" : "visible") });
    sessionStorage.isShown = true;
  });
  await hidden.goto(page.url());
  await expect(hidden.getByText("The app is open elsewhere")).toBeVisible();
  // Both tabs restart, or the second one would continue with the old version.
  const reloaded = Promise.all([page.waitForEvent("load"), second.waitForEvent("load")]);
  await page.bringToFront();
  await page.goBack();
  await reloaded;
  await second.close();
  isNew = false;
  await expect(
    page.getByText("Today's Study Goal").or(page.getByText("Start with your first deck")),
  ).toBeVisible();
  // A hidden one must not take the collection. It restarts when the learner returns to it.
  const restarted = hidden.waitForEvent("load");
  await hidden.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  await restarted;
  await expect(hidden.getByText("The app is open elsewhere")).toBeVisible();
  await hidden.close();

  // Without a network, the app shows that it could not check.
  await me.tap();
  await context.setOffline(true);
  await update.tap();
  await expect(page.getByText("Could not check for updates")).toBeVisible();
});
