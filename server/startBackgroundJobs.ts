import { existsSync } from "node:fs";
import { sql } from "kysely";
import type { ServerContext } from "./core/ServerFeature";
import { serverLog } from "./core/serverLog";
import { withFailureLog } from "./core/withFailureLog";
import { embeddedFolders, inMemory, withTables } from "./database/openDatabase";
import { addFirstDecks } from "./market/firstDecks/addFirstDecks";
import { serverFeatures } from "./serverFeatures";

const retryMs = 10_000;
const minute = 60_000;
const hour = 3600_000;

/**
 * Starts the background jobs, like cron: the hourly `tidy` and the `eachMinute` of each feature. `prepare`
 * opens the database, which may become available later than the server. Returns a function that stops the
 * jobs.
 */
export function startBackgroundJobs(context: ServerContext, prepare: () => Promise<void>): () => void {
  const { database, settings, now } = context;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let minuteTimer: ReturnType<typeof setTimeout> | undefined;
  let isStopped = false;
  let round = 0;
  // A job that is interrupted by a stop runs again after the next start, so its error is ignored.
  const report = (text: string, error: unknown) => {
    if (!isStopped) serverLog.error(text, error);
  };

  /** For operators who have switched to their own PostgreSQL, which has no accounts yet. */
  async function suggestMove() {
    const embeddedFolder = embeddedFolders(settings.dataFolder).folder;
    if (!settings.databaseUrl || settings.databaseUrl === inMemory || !existsSync(embeddedFolder)) return;
    const { rows } = await sql`SELECT FROM accounts LIMIT 1`.execute(database);
    if (rows.length > 0) return;
    serverLog.info(
      `This database has no accounts. To copy those of the embedded database in "${embeddedFolder}", stop the server and run: npm run move`,
    );
  }

  async function work() {
    for (const { name, tidy } of serverFeatures)
      await tidy?.(context).catch((error) => report(`The hourly cleanup of "${name}" failed`, error));
    if (round === 0) await suggestMove();
    if (round === 0) await addFirstDecks(withTables(database), now());
    // Other databases have autovacuum. The embedded one would keep the disk space of deleted files.
    if (!settings.databaseUrl && round % 24 === 0) await sql`VACUUM ANALYZE`.execute(database);
    // The embedded database runs no checkpoints by itself, and its write-ahead log would only grow.
    if (!settings.databaseUrl) await sql`CHECKPOINT`.execute(database);
    round += 1;
  }

  const minuteJobs = serverFeatures.flatMap(({ name, eachMinute }) =>
    eachMinute
      ? withFailureLog(`The job of "${name}" that runs each minute failed`, () => eachMinute(context))
      : [],
  );

  /** Runs the jobs at the beginning of each minute. */
  function scheduleNextMinute() {
    if (!isStopped) minuteTimer = setTimeout(runMinuteJobs, minute - (Date.now() % minute));
  }

  async function runMinuteJobs() {
    for (const work of minuteJobs) await work();
    scheduleNextMinute();
  }

  async function run() {
    const isReady = await prepare().then(
      () => true,
      // `prepare` has logged the error.
      () => false,
    );
    let wait = isReady ? hour : retryMs;
    if (isReady && !isStopped) {
      await work().catch((error) => {
        wait = retryMs;
        report(`The hourly jobs failed. They run again in ${retryMs / 1000} seconds.`, error);
      });
    }
    if (isReady && !minuteTimer) scheduleNextMinute();
    if (!isStopped) timer = setTimeout(run, wait);
  }

  run();
  return () => {
    isStopped = true;
    clearTimeout(timer);
    clearTimeout(minuteTimer);
  };
}
