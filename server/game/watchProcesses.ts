import { sql } from "kysely";
import type { Database } from "../database/openDatabase";
import { recurring } from "../frame/recurring";
import { returnBattle, type Tables } from "./battles";
import type { Lines } from "./Lines";

const everyMs = 2000;

/**
 * Where a process has ended without a word, its matches are over: gems come back, and players who are connected here hear
 * of it. Gives the way to stop it.
 */
export function watchProcesses(database: Database<Tables>, lines: Lines, now: () => number): () => void {
  /** Who was missing at the last look. Whoever has lost the database for a moment is back at the next one. */
  let missing = new Set<string>();
  let isLooking = false;

  async function look() {
    const held = await database
      .selectFrom("game_battles")
      .select(sql<string>`split_part(room_id, '.', 1)`.as("process"))
      .where("state", "=", "playing")
      .union(database.selectFrom("game_waiting").select("process"))
      .execute();
    const before = missing;
    missing = new Set();
    for (const process of new Set([...held.map(({ process }) => process), ...lines.neighbours])) {
      if (process === lines.process || (await lines.isThere(process))) continue;
      if (before.has(process) || lines.isAlone) await bury(process);
      else missing.add(process);
    }
  }

  async function bury(process: string) {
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
    for (const unplayed of [...searches, ...matches]) await returnBattle(database, unplayed, now());
    lines.loseProcess(process);
  }

  const lookAgain = recurring("Matches of processes that are gone stay", look);
  const tryToLook = async () => {
    if (isLooking) return;
    isLooking = true;
    await lookAgain();
    isLooking = false;
  };
  tryToLook();
  // Nobody can go but the process that was here before.
  if (lines.isAlone) return () => {};
  const timer = setInterval(tryToLook, everyMs);
  return () => clearInterval(timer);
}
