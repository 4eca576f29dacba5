import { withReward } from "../../src/core/net/contract/EconomyPools";
import { levelOfXp } from "../../src/core/net/contract/economyLevels";
import type { AccountId } from "../core/Api";
import { type Balance, type EconomyTransaction, lockBalance, saveBalance } from "./lockBalance";

interface Grant {
  readonly accountId: AccountId;
  readonly xp: number;
  readonly energy: number;
  readonly date?: string;
  readonly now: number;
}

/** Grants XP and energy for something that the server has witnessed, in the transaction that records it. */
export async function grant(
  transaction: EconomyTransaction,
  { accountId, xp, energy, date, now }: Grant,
): Promise<{ balance: Balance; isLevelUp: boolean }> {
  const before = await lockBalance(transaction, { accountId, date, now });
  const balance = withReward(before, { energy, gems: 0, xp });
  await saveBalance(transaction, balance);
  return { balance, isLevelUp: levelOfXp(balance.userXp).level > levelOfXp(before.userXp).level };
}
