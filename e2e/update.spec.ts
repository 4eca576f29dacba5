import { createServer, type Server } from "node:http";
import { expect, test } from "@playwright/test";

test.use({ serviceWorkers: "allow" });

/** Stands between the phone and the server, like the network of a hotel. */
let proxy: Server | undefined;
test.afterEach(() => {
  proxy?.closeAllConnections();
  proxy?.close();
});

test("an update that a proxy answers with a page of its own leaves the app as it was", async ({
  page,
  baseURL,
}) => {
  let asksForLogin = false;
  const standing = createServer(async (request, response) => {
    const answer = await fetch(new URL(request.url ?? "/", baseURL));
    const type = answer.headers.get("content-type") ?? "";
    // The browser itself refuses a page in place of a worker's scripts.
    if (asksForLogin && !/^\/\w+\.js$/.test(request.url ?? "")) {
      response.writeHead(200, { "Content-Type": "text/html" }).end("<h1>Welcome to our network</h1>");
      return;
    }
    response.writeHead(answer.status, { "Content-Type": type });
    if (request.url !== "/sw.js") return response.end(Buffer.from(await answer.arrayBuffer()));
    // The worker of the next version, in which the app's page has changed.
    const worker = await answer.text();
    response.end(asksForLogin ? worker.replace(/("?index\.html"?,revision:")\w+/, "$1new") : worker);
  });
  proxy = standing;
  await new Promise<void>((resolve) => standing.listen(0, "localhost", resolve));
  const { port } = standing.address() as { port: number };

  await page.goto(`http://localhost:${port}/`);
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  asksForLogin = true;
  const outcome = await page.evaluate(async () => {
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
  expect(outcome).toBe("redundant");
  await page.reload();
  await expect(page.getByRole("button", { name: "Dive into the Knowledge Sea" })).toBeVisible();
});
