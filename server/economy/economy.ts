import { randomUUID } from "node:crypto";
import type * as v from "valibot";
import {
  afterStudy,
  energyOf,
  gemsOf,
  studyXpWithin,
  withReward,
} from "../../src/core/net/contract/EconomyPools";
import * as contract from "../../src/core/net/contract/economy";
import { economyCodes } from "../../src/core/net/contract/economy";
import { economyLevels, levelOfXp, nextLevelXpOf } from "../../src/core/net/contract/economyLevels";
import {
  checkInReward,
  type Reward,
  type RewardPlacement,
  refillsLeft,
  rewards,
  rewardUsedUp,
} from "../../src/core/net/contract/rewards";
import type { Text } from "../../src/core/text/Text";
import type { AccountTables } from "../account/tables";
import { Refusal, tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import { defineFeature } from "../core/ServerFeature";
import { earliestDayAt, type LearnerDay, learnerDay } from "./learnerDay";
import { type Balance, type EconomyTransaction, lockBalance, saveBalance } from "./lockBalance";
import { poolsToJson } from "./poolsToJson";
import { type EconomyTables, economyMigrations } from "./tables";

type Claim = v.InferOutput<typeof contract.syncStudy.request>["claims"][number];

/** Rate limit: more cards than anybody studies. Refused reports stay on the phone, which sends them later. */
const reportsAnHour = { caller: 2000 };
const tooManyReports: Text = {
  zh: "学习记录提交过于频繁，请稍后再试",
  en: "Too many study updates. Please try again later.",
};

const studyXp = (userXp: number, studied: { xp: number; before: number }) =>
  studyXpWithin((gained) => levelOfXp(userXp + gained).dailyXpCap, studied);

/** The most XP that a guest can earn in this many days. Limits what a phone can claim to have. */
function maxXpInDays(count: number): number {
  const { cap, xp } = rewards.study_double;
  let sum = 0;
  for (let day = 1; day <= count; day += 1) {
    sum += checkInReward.xp + cap * xp;
    sum += studyXp(sum, { xp: Number.POSITIVE_INFINITY, before: 0 });
  }
  return sum;
}

const maxGuestXp = maxXpInDays(contract.daysOfGuest);

/** Raises the account to the XP that the learner had as a guest, with the day's pools of that level. */
function withGuestXp(balance: Balance, guestXp: number, before: Balance): Balance {
  const xp = Math.min(guestXp, maxGuestXp);
  if (xp <= balance.userXp) return balance;
  const [old, reached] = [levelOfXp(before.userXp), levelOfXp(xp)];
  return {
    ...balance,
    userXp: xp,
    dailyBaseEnergy: balance.dailyBaseEnergy + reached.energy - old.energy,
    dailyBaseGems: balance.dailyBaseGems + reached.gems - old.gems,
  };
}

const levelConfigs = economyLevels.map(contract.levelConfigOf);

const checkInPlacement = "check_in";
const checkInOn = (day: LearnerDay) => `check-in ${day}`;

/**
 * Makes study reports idempotent: stores a report and returns true, or false if it must not count again. That
 * is so if any login of the account has sent it before, or this phone has sent a later one.
 */
async function isNewReport(
  transaction: EconomyTransaction,
  report: EconomyTables["economy_reports"],
): Promise<boolean> {
  const { account_id, login_id, request_id, day, number } = report;
  const earlierReport = await transaction
    .selectFrom("economy_reports")
    .select("day")
    .where("account_id", "=", account_id)
    .where((by) =>
      by.or([by("request_id", "=", request_id), by("login_id", "=", login_id).and("number", ">=", number)]),
    )
    .executeTakeFirst();
  if (earlierReport) return false;
  await transaction
    .insertInto("economy_reports")
    .values(report)
    .onConflict((conflict) =>
      conflict.columns(["account_id", "login_id"]).doUpdateSet({ request_id, day, number }),
    )
    .execute();
  return true;
}

/** Stores the daily check-in. Returns false if another phone has already sent it. */
async function checkIn(
  transaction: EconomyTransaction,
  { accountId, day }: Pick<Balance, "accountId" | "day">,
) {
  const checkInRow = await transaction
    .insertInto("economy_requests")
    .values({ account_id: accountId, day, request_id: checkInOn(day), placement: checkInPlacement })
    .onConflict((conflict) => conflict.doNothing())
    .returning("day")
    .executeTakeFirst();
  return checkInRow !== undefined;
}

/** Counts how often each reward was granted on a day. */
async function countRewards(
  transaction: EconomyTransaction,
  { accountId, day }: Pick<Balance, "accountId" | "day">,
) {
  const counts = await transaction
    .selectFrom("economy_requests")
    .select((by) => ["placement", by.fn.countAll<number>().as("count")])
    .where("account_id", "=", accountId)
    .where("day", "=", day)
    .where("placement", "is not", null)
    .groupBy("placement")
    .execute();
  const byPlacement = new Map(counts.map(({ placement, count }) => [placement, count]));
  return (placement: RewardPlacement | typeof checkInPlacement) => byPlacement.get(placement) ?? 0;
}

async function findNewClaims(
  transaction: EconomyTransaction,
  accountId: number,
  claims: readonly Claim[],
): Promise<Claim[]> {
  const byId = new Map(claims.map((claim) => [claim.request_id, claim]));
  if (byId.size === 0) return [];
  const knownRequests = await transaction
    .selectFrom("economy_requests")
    .select("request_id")
    .where("account_id", "=", accountId)
    .where("request_id", "in", [...byId.keys()])
    .execute();
  for (const { request_id } of knownRequests) byId.delete(request_id);
  return [...byId.values()];
}

/** Grants the rewards that were not granted before, up to the daily caps. */
async function grantClaims(
  transaction: EconomyTransaction,
  { accountId, day }: Pick<Balance, "accountId" | "day">,
  claims: readonly Claim[],
): Promise<Reward[]> {
  const newClaims = await findNewClaims(transaction, accountId, claims);
  if (newClaims.length === 0) return [];
  const countGranted = await countRewards(transaction, { accountId, day });
  const grantedRewards: Reward[] = [];
  for (const placement of new Set(newClaims.map((claim) => claim.ad_placement_id))) {
    // Claims beyond the cap are not stored. Otherwise, one account could fill the disk with them.
    const grantedClaims = newClaims
      .filter((claim) => claim.ad_placement_id === placement)
      .slice(0, Math.max(0, rewards[placement].cap - countGranted(placement)));
    if (grantedClaims.length === 0) continue;
    // One statement for all of them, because other requests wait in the meantime.
    await transaction
      .insertInto("economy_requests")
      .values(grantedClaims.map(({ request_id }) => ({ account_id: accountId, day, request_id, placement })))
      .execute();
    grantedRewards.push(...grantedClaims.map(() => rewards[placement]));
  }
  return grantedRewards;
}

/** The fields that all responses about energy and gems have in common. */
function profileOf(balance: Balance, countGranted: Awaited<ReturnType<typeof countRewards>>) {
  const refills = countGranted("energy_replenish");
  return {
    ...poolsToJson(balance),
    total_energy: energyOf(balance),
    total_gems: gemsOf(balance),
    user_level: levelOfXp(balance.userXp).level,
    daily_ad_energy_times: refills,
    ad_remain_times: refillsLeft(refills),
    daily_ad_study_double_times: countGranted("study_double"),
  };
}

/** Energy, gems and XP. Phones report what was studied, and the server decides what it is worth. */
export const economy = defineFeature<EconomyTables & AttemptTables & Pick<AccountTables, "accounts">>({
  name: "economy",
  migrations: economyMigrations,
  serve(api, { database, now, settings }) {
    api.handle(contract.fetchEnergyProfile, ({ date }, { accountId }) =>
      database.transaction().execute(async (transaction) => {
        const balance = await lockBalance(transaction, { accountId, date, now: now() });
        await saveBalance(transaction, balance);
        const today = await transaction
          .selectFrom("economy_days")
          .select("cards")
          .where("account_id", "=", accountId)
          .where("day", "=", balance.day)
          .executeTakeFirst();
        const countGranted = await countRewards(transaction, balance);
        const level = levelOfXp(balance.userXp);
        return {
          ...profileOf(balance, countGranted),
          user_id: accountId,
          energy_unlimited: settings.energyUnlimited,
          level_title: level.title.zh,
          level_title_i18n: level.title,
          next_level_xp: nextLevelXpOf(level),
          current_base_capacity: level.energy,
          current_gems_capacity: level.gems,
          global_card_count_today: today?.cards ?? 0,
          checked_in: countGranted(checkInPlacement) > 0,
          level_configs: levelConfigs,
          last_reset_date: balance.day,
          server_now_ms: now(),
        };
      }),
    );

    api.handle(contract.syncStudy, async (report, { accountId, loginId }) => {
      await database.transaction().execute(async (transaction) => {
        if (
          await exceedsRateLimit("reports of study", {
            database: transaction,
            now: now(),
            limit: reportsAnHour,
          })
        )
          throw tooManyRequests(tooManyReports);
        const day = learnerDay(report.date, now());
        const balance = await lockBalance(transaction, { accountId, date: day, now: now() });
        const row = {
          account_id: accountId,
          login_id: loginId,
          request_id: report.request_id ?? randomUUID(),
          day,
          number: report.number ?? null,
        };
        if (!(await isNewReport(transaction, row))) return;
        // Ignores days before the account existed. `created_at` may be in the future, if the clock was ahead.
        const { created_at } = await transaction
          .selectFrom("accounts")
          .select("created_at")
          .where("id", "=", accountId)
          .executeTakeFirstOrThrow();
        if (day < earliestDayAt(Math.min(created_at.getTime(), now()))) return;
        const studiedDay = await transaction
          .selectFrom("economy_days")
          .select("study_xp")
          .where("account_id", "=", accountId)
          .where("day", "=", day)
          .executeTakeFirst();
        const xp = studyXp(balance.userXp, { xp: report.study_xp, before: studiedDay?.study_xp ?? 0 });
        await transaction
          .insertInto("economy_days")
          .values({ account_id: accountId, day, cards: report.study_count, study_xp: xp })
          .onConflict((conflict) =>
            conflict.columns(["account_id", "day"]).doUpdateSet((by) => ({
              cards: by("economy_days.cards", "+", report.study_count),
              study_xp: by("economy_days.study_xp", "+", xp),
            })),
          )
          .execute();
        const earnedRewards: Reward[] = [];
        if (report.checked_in && (await checkIn(transaction, { accountId, day })))
          earnedRewards.push(checkInReward);
        earnedRewards.push(...(await grantClaims(transaction, { accountId, day }, report.claims)));
        const studied = {
          xp,
          rewards: earnedRewards,
          energySpent: settings.energyUnlimited ? 0 : report.energy_consumed,
          gemsSpent: report.gems_spent,
        };
        const next = afterStudy(balance, studied, day === balance.day);
        await saveBalance(transaction, withGuestXp(next, report.guest_xp, balance));
      });
    });

    api.handle(contract.claimReward, ({ ad_placement_id: placement, date, request_id }, { accountId }) =>
      database.transaction().execute(async (transaction) => {
        const balance = await lockBalance(transaction, { accountId, date, now: now() });
        const { energy, gems, xp } = rewards[placement];
        const claim = { ad_placement_id: placement, request_id: request_id ?? randomUUID() };
        const isNew = (await findNewClaims(transaction, accountId, [claim])).length > 0;
        const grantedRewards = await grantClaims(transaction, balance, [claim]);
        if (isNew && grantedRewards.length === 0)
          throw new Refusal(economyCodes.dailyCap, rewardUsedUp(placement));
        const after = grantedRewards.reduce(withReward, balance);
        await saveBalance(transaction, after);
        return {
          placement_id: placement,
          is_level_up: levelOfXp(after.userXp).level > levelOfXp(balance.userXp).level,
          reward_energy: energy,
          reward_gems: gems,
          reward_xp: xp,
          ...profileOf(after, await countRewards(transaction, balance)),
        };
      }),
    );
  },
});
