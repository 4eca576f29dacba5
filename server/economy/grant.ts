import { withReward } from "../../src/core/net/contract/EconomyPools";
import { levelOfXp } from "../../src/core/net/contract/economyLevels";
import type { AccountId } from "../core/Api";
import { type Account, type Changing, openAccount, saveAccount } from "./lockBalance";

interface Grant {
  readonly accountId: AccountId;
  readonly xp: number;
  readonly energy: number;
  readonly date?: string;
  readonly now: number;
}

/** Grants XP and energy for something that the server has witnessed, in the transaction that records it. */
export async function grant(
  transaction: Changing,
  { accountId, xp, energy, date, now }: Grant,
): Promise<{ account: Account; isLevelUp: boolean }> {
  const before = await openAccount(transaction, { accountId, date, now });
  const account = withReward(before, { energy, gems: 0, xp });
  await saveAccount(transaction, account);
  return { account, isLevelUp: levelOfXp(account.userXp).level > levelOfXp(before.userXp).level };
}
