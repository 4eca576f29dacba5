import type { BrowserContext } from "@playwright/test";

/** Statements with their values; all of them are one transaction. */
export type Statements = readonly [sql: string, params?: readonly unknown[]][];

/** Writes into the collection of a browser that has opened the app before, without the app's own page. */
export async function fillCollection(context: BrowserContext, origin: string, statements: Statements) {
  const page = await context.newPage();
  const starting = page.waitForEvent("worker");
  await page.goto(origin);
  const workerUrl = (await starting).url();
  const address = new URL("/without-the-app", origin).href;
  await page.route(address, (route) =>
    route.fulfill({ contentType: "text/html", body: "<title>Fill</title>" }),
  );
  await page.goto(address);
  await page.evaluate(
    async ({ url, statements }) => {
      const worker = new Worker(url, { type: "module" });
      let asked = 0;
      const ask = (request: object) =>
        new Promise<unknown>((resolve, reject) => {
          asked += 1;
          const id = asked;
          worker.addEventListener("message", ({ data }) => {
            if (data.id !== id) return;
            if (data.failure) reject(new Error(JSON.stringify(data.failure)));
            else resolve(data.result);
          });
          worker.postMessage({ id, request });
        });
      const transaction = await ask({ kind: "begin" });
      for (const [sql, params] of statements) await ask({ kind: "run", sql, params, transaction });
      await ask({ kind: "commit", transaction });
      worker.terminate();
    },
    { url: workerUrl, statements },
  );
  await page.close();
}
