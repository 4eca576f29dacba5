import type { BrowserContext } from "@playwright/test";

/** Statements with their parameters. All of them run in one transaction. */
export type Statements = readonly [sql: string, params?: readonly unknown[]][];

/** Long learning steps, so that no card comes back within the session. */
export const longSteps: Statements[number] = [
  `INSERT INTO deck_config (id, name, mtime_secs, usn, config)
   VALUES (1, 'Default', 0, -1, CAST('{"id":1,"newConfig":{"delays":[30,30]}}' AS BLOB))`,
];

/** Runs statements on a browser's collection. No page of the app may be open. */
export async function fillCollection(context: BrowserContext, origin: string, statements: Statements) {
  await runOnCollection(context, origin, { statements });
}

/** Returns the numbers of a query, row by row. */
export function readNumbers(context: BrowserContext, origin: string, query: string): Promise<number[]> {
  return runOnCollection(context, origin, { query });
}

let workerUrl: string | undefined;

async function findWorker(context: BrowserContext, origin: string): Promise<string> {
  const app = await context.newPage();
  const starting = app.waitForEvent("worker");
  await app.goto(origin);
  const url = (await starting).url();
  await app.close();
  return url;
}

/** Uses the app's worker from a page without the app. */
async function runOnCollection(
  context: BrowserContext,
  origin: string,
  work: { statements?: Statements; query?: string },
): Promise<number[]> {
  workerUrl ??= await findWorker(context, origin);
  const page = await context.newPage();
  const address = new URL("/without-the-app", origin).href;
  await page.route(address, (route) =>
    route.fulfill({ contentType: "text/html", body: "<title>Fill</title>" }),
  );
  await page.goto(address);
  const numbers = await page.evaluate(
    async ({ url, statements = [], query }) => {
      const worker = new Worker(url, { type: "module" });
      let lastId = 0;
      const sendRequest = (request: object) =>
        new Promise<unknown>((resolve, reject) => {
          lastId += 1;
          const id = lastId;
          worker.addEventListener("message", ({ data }) => {
            if (data.id !== id) return;
            if (data.failure) reject(new Error(JSON.stringify(data.failure)));
            else resolve(data.result);
          });
          worker.postMessage({ id, request });
        });
      const transaction = await sendRequest({ kind: "begin" });
      for (const [sql, params] of statements) await sendRequest({ kind: "run", sql, params, transaction });
      await sendRequest({ kind: "commit", transaction });
      const rows = query
        ? ((await sendRequest({ kind: "select", sql: query })) as { numbers: Float64Array })
        : undefined;
      worker.terminate();
      return [...(rows?.numbers ?? [])];
    },
    { url: workerUrl, ...work },
  );
  await page.close();
  return numbers;
}
