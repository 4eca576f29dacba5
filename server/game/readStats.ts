import type { AccountId } from "../core/Api";
import type { Database } from "../database/openDatabase";
import type { LearnerDay } from "../economy/learnerDay";
import type { GameTables } from "./tables";

const recentMs = 30 * 24 * 3600_000;

/** Counts a learner's matches and wins, for today and the last 30 days. */
export async function readStats(
  database: Database<GameTables>,
  { accountId, day, now }: { accountId: AccountId; day: LearnerDay; now: number },
) {
  const battles = await database
    .selectFrom("game_battles")
    .select(["day", "has_won"])
    .where("account_id", "=", accountId)
    .where("state", "=", "over")
    .where("ended_at", ">", new Date(now - recentMs))
    .orderBy("ended_at", "desc")
    .limit(1000)
    .execute();
  const today = battles.filter((battle) => battle.day === day);
  const countWins = (group: typeof battles) => group.filter(({ has_won }) => has_won).length;
  const lastNotWon = battles.findIndex(({ has_won }) => !has_won);
  return {
    today_battles: today.length,
    today_wins: countWins(today),
    recent_battles: battles.length,
    recent_wins: countWins(battles),
    current_win_streak: lastNotWon < 0 ? battles.length : lastNotWon,
    win_rate: battles.length === 0 ? 0 : countWins(battles) / battles.length,
  };
}
