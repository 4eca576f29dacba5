import { sql } from "kysely";
import { withFailureLog } from "../core/withFailureLog";
import type { Database } from "../database/openDatabase";
import { refundBattle, type Tables } from "./battles";
import type { PlayerConnections } from "./PlayerConnections";

const everyMs = 2000;

/**
 * Refunds the matches of crashed processes, and informs their players who are connected to this one. Returns
 * a function that stops the checks.
 */
export function watchProcesses(
  database: Database<Tables>,
  connections: PlayerConnections,
  now: () => number,
): () => void {
  /**
   * The processes that the last check did not find. A running one may have lost the database for a moment, so
   * it counts as crashed only if the next check does not find it either.
   */
  let missing = new Set<string>();
  let isChecking = false;

  async function check() {
    const rows = await database
      .selectFrom("game_battles")
      .select(sql<string>`split_part(room_id, '.', 1)`.as("process"))
      .where("state", "=", "playing")
      .union(database.selectFrom("game_waiting").select("process"))
      .execute();
    const missingBefore = missing;
    missing = new Set();
    for (const process of new Set([...rows.map(({ process }) => process), ...connections.processesOfRooms])) {
      if (process === connections.process || (await connections.isRunning(process))) continue;
      if (missingBefore.has(process) || connections.isAlone) await refundMatches(process);
      else missing.add(process);
    }
  }

  async function refundMatches(process: string) {
    const searches = await database
      .deleteFrom("game_waiting")
      .where("process", "=", process)
      .returning(["account_id as accountId", "ticket"])
      .execute();
    const matches = await database
      .selectFrom("game_battles")
      .select(["account_id as accountId", "room_id as roomId"])
      .where("state", "=", "playing")
      .where("room_id", "like", `${process}.%`)
      .$narrowType<{ roomId: string }>()
      .execute();
    for (const target of [...searches, ...matches]) await refundBattle(database, target, now());
    connections.handleLostProcess(process);
  }

  const checkAgain = withFailureLog("The matches of crashed processes could not be refunded", check);
  const tryToCheck = async () => {
    if (isChecking) return;
    isChecking = true;
    await checkAgain();
    isChecking = false;
  };
  tryToCheck();
  // With the embedded database, this check at the start is enough: no other process can crash.
  if (connections.isAlone) return () => {};
  const timer = setInterval(tryToCheck, everyMs);
  return () => clearInterval(timer);
}
