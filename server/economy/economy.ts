import { randomUUID } from "node:crypto";
import type * as v from "valibot";
import * as contract from "../../src/core/net/contract/economy";
import { economyCodes, type levelConfig, type RewardPlacement } from "../../src/core/net/contract/economy";
import {
  type EconomyLevel,
  economyLevel,
  economyLevels,
  levelOfXp,
  nextLevelXpOf,
} from "../../src/core/net/contract/economyLevels";
import type { Text } from "../../src/core/text/Text";
import type { AccountTables } from "../account/tables";
import type { AccountId } from "../frame/Api";
import { type AttemptTables, countThisHour } from "../frame/attempts";
import { Refusal, tooMany } from "../frame/Refusal";
import { subject } from "../frame/Subject";
import { gemsOf, withoutGems } from "./gems";
import { earliestDayAt, type LearnerDay, learnerDay } from "./learnerDay";
import { type Account, type Changing, openAccount, saveAccount } from "./openAccount";
import { poolsOf } from "./poolsOf";
import { type EconomyTables, economyMigrations } from "./tables";

type Claim = v.InferOutput<typeof contract.syncStudy.request>["claims"][number];

interface Reward {
  readonly energy: number;
  readonly gems: number;
  readonly xp: number;
}

/** `cap` is how often a day. */
const rewards: Readonly<Record<RewardPlacement, Reward & { readonly cap: number }>> = {
  energy_replenish: { cap: 3, energy: 20, gems: 0, xp: 0 },
  gem_replenish: { cap: 3, energy: 0, gems: 5, xp: 0 },
  study_double: { cap: 5, energy: 5, gems: 0, xp: 30 },
  game_double: { cap: 5, energy: 2, gems: 3, xp: 20 },
};

/** More cards than anybody studies. What a phone could not tell waits there. */
const reportsAnHour = 2000;
const tooManyReports: Text = {
  zh: "学习记录提交过于频繁，请稍后再试",
  en: "Too many reports of study. Please try again later.",
};

/**
 * What a guest can have who takes all that each day gives. Study brings more with each level on the way. A phone may say what
 * it likes; nobody gets further by that.
 */
function mostXpInDays(count: number): number {
  const { cap, xp } = rewards.study_double;
  let sum = 0;
  for (let day = 1; day <= count; day += 1) {
    sum += contract.checkInReward.xp + cap * xp;
    let studied = 0;
    while (studied < levelOfXp(sum + studied).dailyXpCap) studied = levelOfXp(sum + studied).dailyXpCap;
    sum += studied;
  }
  return sum;
}

const mostXpOfGuest = mostXpInDays(contract.daysOfGuest);

/** Nobody has less for having signed in, and the day's pools are those of their level. */
function withXpOfGuest(account: Account, guestXp: number, before: Account): Account {
  const xp = Math.min(guestXp, mostXpOfGuest);
  if (xp <= account.xp) return account;
  const [old, reached] = [levelOfXp(before.xp), levelOfXp(xp)];
  return {
    ...account,
    xp,
    base_energy: account.base_energy + reached.energy - old.energy,
    base_gems: account.base_gems + reached.gems - old.gems,
  };
}

const capReached = (cap: number) =>
  new Refusal(economyCodes.dailyCap, {
    zh: `今日奖励已达上限（每日最多 ${cap} 次）`,
    en: `No more rewards today: ${cap} a day at most`,
  });

const i18n = ({ zh, en }: EconomyLevel["title"]) => ({ zh, en });

const levelConfigs = economyLevels.map(
  ({ level, minXp, energy, gems, dailyXpCap, title, battleTitle }): v.InferInput<typeof levelConfig> => ({
    level,
    title: title.zh,
    battle_title: battleTitle.zh,
    title_i18n: i18n(title),
    battle_title_i18n: i18n(battleTitle),
    min_xp: minXp,
    base_energy: energy,
    base_gems: gems,
    daily_xp_cap: dailyXpCap,
    remark: "",
    ad_energy_daily_cap: rewards.energy_replenish.cap,
    ad_energy_reward: rewards.energy_replenish.energy,
    ad_gem_daily_cap: rewards.gem_replenish.cap,
    ad_gem_reward: rewards.gem_replenish.gems,
    ad_study_double_daily_cap: rewards.study_double.cap,
    ad_study_double_reward_energy: rewards.study_double.energy,
    ad_study_double_reward_xp: rewards.study_double.xp,
    ad_game_double_daily_cap: rewards.game_double.cap,
    ad_game_double_reward_energy: rewards.game_double.energy,
    ad_game_double_reward_gems: rewards.game_double.gems,
    ad_game_double_reward_xp: rewards.game_double.xp,
  }),
);

const checkInOn = (day: LearnerDay) => `check-in ${day}`;

/** False when a request of this name was answered before: it must not count again. */
async function isFirst(changing: Changing, request: EconomyTables["economy_requests"]): Promise<boolean> {
  const stored = await changing
    .insertInto("economy_requests")
    .values(request)
    .onConflict((conflict) => conflict.doNothing())
    .returning("request_id")
    .executeTakeFirst();
  return stored !== undefined;
}

async function claimsOn(
  changing: Changing,
  { account_id, day }: Pick<Account, "account_id" | "day">,
  placement: RewardPlacement,
) {
  const { count } = await changing
    .selectFrom("economy_requests")
    .select((by) => by.fn.countAll<number>().as("count"))
    .where("account_id", "=", account_id)
    .where("day", "=", day)
    .where("placement", "=", placement)
    .executeTakeFirstOrThrow();
  return Number(count);
}

/** Those that were not granted before. */
async function unknownClaims(changing: Changing, accountId: AccountId, claims: readonly Claim[]) {
  const byId = new Map(claims.map((claim) => [claim.request_id, claim]));
  if (byId.size === 0) return [];
  const known = await changing
    .selectFrom("economy_requests")
    .select("request_id")
    .where("account_id", "=", accountId)
    .where("request_id", "in", [...byId.keys()])
    .execute();
  for (const { request_id } of known) byId.delete(request_id);
  return [...byId.values()];
}

const withReward = (account: Account, { energy, gems, xp }: Reward): Account => ({
  ...account,
  xp: account.xp + xp,
  extra_energy: account.extra_energy + energy,
  extra_gems: account.extra_gems + gems,
});

function withoutEnergy(account: Account, energy: number): Account {
  const fromExtra = Math.min(energy, account.extra_energy);
  return {
    ...account,
    extra_energy: account.extra_energy - fromExtra,
    base_energy: Math.max(0, account.base_energy - (energy - fromExtra)),
  };
}

/** What the answers about energy and gems have in common. */
function profileOf(account: Account, energyClaims: number) {
  return {
    ...poolsOf(account),
    total_energy: account.base_energy + account.extra_energy,
    total_gems: gemsOf(account),
    user_xp: account.xp,
    user_level: levelOfXp(account.xp).level,
    daily_ad_energy_times: energyClaims,
    ad_remain_times: Math.max(0, rewards.energy_replenish.cap - energyClaims),
  };
}

/** Energy, gems and experience. The phones say what was studied; what it is worth is decided here. */
export const economy = subject<EconomyTables & AttemptTables & Pick<AccountTables, "accounts">>({
  name: "economy",
  migrations: economyMigrations,
  serve(api, { database, now, settings }) {
    api.answer(contract.fetchEnergyProfile, ({ date }, { accountId }) =>
      database.transaction().execute(async (changing) => {
        const account = await openAccount(changing, { accountId, day: learnerDay(date, now()), now: now() });
        await saveAccount(changing, account);
        const today = await changing
          .selectFrom("economy_days")
          .select("cards")
          .where("account_id", "=", accountId)
          .where("day", "=", account.day)
          .executeTakeFirst();
        const checkedIn = await changing
          .selectFrom("economy_requests")
          .select("day")
          .where("account_id", "=", accountId)
          .where("request_id", "=", checkInOn(account.day))
          .executeTakeFirst();
        const level = levelOfXp(account.xp);
        return {
          ...profileOf(account, await claimsOn(changing, account, "energy_replenish")),
          user_id: accountId,
          energy_unlimited: settings.energyUnlimited,
          level_title: level.title.zh,
          level_title_i18n: i18n(level.title),
          next_level_xp: nextLevelXpOf(level),
          current_base_capacity: level.energy,
          current_gems_capacity: level.gems,
          global_card_count_today: today?.cards ?? 0,
          checked_in: checkedIn !== undefined,
          level_configs: levelConfigs,
          last_reset_date: account.day,
          server_now_ms: now(),
        };
      }),
    );

    api.answer(contract.syncStudy, async (report, { accountId }) => {
      const count = await countThisHour({
        database,
        now: now(),
        subject: `reports of study by ${accountId}`,
      });
      if (count > reportsAnHour) throw tooMany(tooManyReports);
      await database.transaction().execute(async (changing) => {
        const day = learnerDay(report.date, now());
        const account = await openAccount(changing, { accountId, day, now: now() });
        const request_id = report.request_id ?? randomUUID();
        if (!(await isFirst(changing, { account_id: accountId, request_id, day, placement: null }))) return;
        // Nobody has studied for an account that was not there yet. The clock may have been ahead when it was made.
        const { created_at } = await changing
          .selectFrom("accounts")
          .select("created_at")
          .where("id", "=", accountId)
          .executeTakeFirstOrThrow();
        if (day < earliestDayAt(Math.min(created_at.getTime(), now()))) return;
        const stored = await changing
          .selectFrom("economy_days")
          .select("study_xp")
          .where("account_id", "=", accountId)
          .where("day", "=", day)
          .executeTakeFirst();
        const cap = economyLevel(levelOfXp(account.xp).level)!.dailyXpCap;
        const xp = Math.max(0, Math.min(report.study_xp, cap - (stored?.study_xp ?? 0)));
        await changing
          .insertInto("economy_days")
          .values({ account_id: accountId, day, cards: report.study_count, study_xp: xp })
          .onConflict((conflict) =>
            conflict.columns(["account_id", "day"]).doUpdateSet((by) => ({
              cards: by("economy_days.cards", "+", report.study_count),
              study_xp: by("economy_days.study_xp", "+", xp),
            })),
          )
          .execute();
        let next = { ...account, xp: account.xp + xp };
        const isToday = day === account.day;
        const reward = (earned: Reward) => {
          next = withReward(next, isToday ? earned : { ...earned, energy: 0, gems: 0 });
        };
        if (report.checked_in) {
          const checkIn = { request_id: checkInOn(day), placement: "check_in" };
          if (await isFirst(changing, { account_id: accountId, day, ...checkIn }))
            reward({ ...contract.checkInReward, gems: 0 });
        }
        const unknown = await unknownClaims(changing, accountId, report.claims);
        for (const placement of new Set(unknown.map((claim) => claim.ad_placement_id))) {
          const before = await claimsOn(changing, { account_id: accountId, day }, placement);
          // Those beyond the cap leave nothing behind, or one account could fill the disk with them.
          const granted = unknown
            .filter((claim) => claim.ad_placement_id === placement)
            .slice(0, Math.max(0, rewards[placement].cap - before));
          if (granted.length === 0) continue;
          // All at once: each would have a turn of its own otherwise, while everybody else waits.
          await changing
            .insertInto("economy_requests")
            .values(granted.map(({ request_id }) => ({ account_id: accountId, day, request_id, placement })))
            .execute();
          for (const _ of granted) reward(rewards[placement]);
        }
        // What was spent on an earlier day came out of that day's pools.
        if (isToday) {
          next = withoutGems(next, Math.min(report.gems_spent, gemsOf(next)));
          if (!settings.energyUnlimited) next = withoutEnergy(next, report.energy_consumed);
        }
        await saveAccount(changing, withXpOfGuest(next, report.guest_xp, account));
      });
    });

    api.answer(contract.claimReward, ({ ad_placement_id: placement, date, request_id }, { accountId }) =>
      database.transaction().execute(async (changing) => {
        const account = await openAccount(changing, { accountId, day: learnerDay(date, now()), now: now() });
        const { cap, energy, gems, xp } = rewards[placement];
        const request = {
          account_id: accountId,
          request_id: request_id ?? randomUUID(),
          day: account.day,
          placement,
        };
        const isNew = await isFirst(changing, request);
        if (isNew && (await claimsOn(changing, account, placement)) > cap) throw capReached(cap);
        const after = isNew ? withReward(account, rewards[placement]) : account;
        await saveAccount(changing, after);
        return {
          placement_id: placement,
          is_level_up: levelOfXp(after.xp).level > levelOfXp(account.xp).level,
          reward_energy: energy,
          reward_gems: gems,
          reward_xp: xp,
          ...profileOf(after, await claimsOn(changing, account, "energy_replenish")),
        };
      }),
    );
  },
});
