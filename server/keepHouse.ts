import { existsSync } from "node:fs";
import { sql } from "kysely";
import { embeddedFolders, inMemory, withTables } from "./database/openDatabase";
import { recurring } from "./frame/recurring";
import type { Ground } from "./frame/Subject";
import { serverLog } from "./frame/serverLog";
import { addFirstDecks } from "./market/firstDecks/addFirstDecks";
import { subjects } from "./subjects";

const again = 10_000;
const minute = 60_000;
const hour = 3600_000;

/**
 * What has to be done although nobody asks for it. `prepare` opens the database, which may come up later than the server.
 * Gives the way to stop it.
 */
export function keepHouse(ground: Ground, prepare: () => Promise<void>): () => void {
  const { database, settings, now } = ground;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let minuteTimer: ReturnType<typeof setTimeout> | undefined;
  let isStopped = false;
  let round = 0;
  // Whatever a stop interrupts is done after the next start.
  const report = (text: string, error: unknown) => {
    if (!isStopped) serverLog.error(text, error);
  };

  /** Whoever changes to a database of their own would else wonder where everybody is. */
  async function speakOfOlderData() {
    const older = embeddedFolders(settings.dataFolder).folder;
    if (!settings.databaseUrl || settings.databaseUrl === inMemory || !existsSync(older)) return;
    const { rows } = await sql`SELECT FROM accounts LIMIT 1`.execute(database);
    if (rows.length > 0) return;
    serverLog.info(
      `This database has no accounts. To bring those of the one in "${older}" here, stop the server and run: npm run move`,
    );
  }

  async function work() {
    for (const { name, tidy } of subjects)
      await tidy?.(ground).catch((error) => report(`What ${name} has left over stays`, error));
    if (round === 0) await speakOfOlderData();
    if (round === 0) await addFirstDecks(withTables(database), now());
    // A real PostgreSQL has somebody for this. In the embedded one, deleted pictures and decks would keep their room.
    if (!settings.databaseUrl && round % 24 === 0) await sql`VACUUM ANALYZE`.execute(database);
    // Nor would anybody cut its log, which holds all that was written since the start, deleted pictures too.
    if (!settings.databaseUrl) await sql`CHECKPOINT`.execute(database);
    round += 1;
  }

  const minuteWork = subjects.flatMap(({ name, eachMinute }) =>
    eachMinute ? recurring(`What ${name} has to do each minute is not done`, () => eachMinute(ground)) : [],
  );

  /** At the beginning of each, by the clock that people see. */
  function waitForMinute() {
    if (!isStopped) minuteTimer = setTimeout(lookAtClock, minute - (Date.now() % minute));
  }

  async function lookAtClock() {
    for (const work of minuteWork) await work();
    waitForMinute();
  }

  async function run() {
    const isReady = await prepare().then(
      () => true,
      // That has been written down.
      () => false,
    );
    let wait = isReady ? hour : again;
    if (isReady && !isStopped) {
      await work().catch((error) => {
        wait = again;
        report("The server's own work could not be done", error);
      });
    }
    if (isReady && !minuteTimer) waitForMinute();
    if (!isStopped) timer = setTimeout(run, wait);
  }

  run();
  return () => {
    isStopped = true;
    clearTimeout(timer);
    clearTimeout(minuteTimer);
  };
}
