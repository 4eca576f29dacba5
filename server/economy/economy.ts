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
import { type AttemptTables, isTooOften } from "../frame/attempts";
import { Refusal, tooMany } from "../frame/Refusal";
import { subject } from "../frame/Subject";
import { earliestDayAt, type LearnerDay, learnerDay } from "./learnerDay";
import { type Account, type Changing, openAccount, saveAccount } from "./openAccount";
import { poolsOf } from "./poolsOf";
import { type EconomyTables, economyMigrations } from "./tables";

type Claim = v.InferOutput<typeof contract.syncStudy.request>["claims"][number];

/** More cards than anybody studies. What a phone could not tell waits there. */
const reportsAnHour = { caller: 2000 };
const tooManyReports: Text = {
  zh: "学习记录提交过于频繁，请稍后再试",
  en: "Too many study updates. Please try again later.",
};

const studyXp = (userXp: number, studied: { xp: number; before: number }) =>
  studyXpWithin((gained) => levelOfXp(userXp + gained).dailyXpCap, studied);

/**
 * What a guest can have who takes all that each day gives. Study brings more with each level on the way. A phone may say what
 * it likes; nobody gets further by that.
 */
function mostXpInDays(count: number): number {
  const { cap, xp } = rewards.study_double;
  let sum = 0;
  for (let day = 1; day <= count; day += 1) {
    sum += checkInReward.xp + cap * xp;
    sum += studyXp(sum, { xp: Number.POSITIVE_INFINITY, before: 0 });
  }
  return sum;
}

const mostXpOfGuest = mostXpInDays(contract.daysOfGuest);

/** Nobody has less for having signed in, and the day's pools are those of their level. */
function withXpOfGuest(account: Account, guestXp: number, before: Account): Account {
  const xp = Math.min(guestXp, mostXpOfGuest);
  if (xp <= account.userXp) return account;
  const [old, reached] = [levelOfXp(before.userXp), levelOfXp(xp)];
  return {
    ...account,
    userXp: xp,
    dailyBaseEnergy: account.dailyBaseEnergy + reached.energy - old.energy,
    dailyBaseGems: account.dailyBaseGems + reached.gems - old.gems,
  };
}

const levelConfigs = economyLevels.map(contract.levelConfigOf);

const checkInPlacement = "check_in";
const checkInOn = (day: LearnerDay) => `check-in ${day}`;

/** False when it was told before, by whichever login of the phone, or later ones were: it must not count again. */
async function isNewReport(changing: Changing, report: EconomyTables["economy_reports"]): Promise<boolean> {
  const { account_id, login_id, request_id, day, number } = report;
  const known = await changing
    .selectFrom("economy_reports")
    .select("day")
    .where("account_id", "=", account_id)
    .where((by) =>
      by.or([by("request_id", "=", request_id), by("login_id", "=", login_id).and("number", ">=", number)]),
    )
    .executeTakeFirst();
  if (known) return false;
  await changing
    .insertInto("economy_reports")
    .values(report)
    .onConflict((conflict) =>
      conflict.columns(["account_id", "login_id"]).doUpdateSet({ request_id, day, number }),
    )
    .execute();
  return true;
}

/** False when another phone has had it already. */
async function checkIn(changing: Changing, { accountId, day }: Pick<Account, "accountId" | "day">) {
  const stored = await changing
    .insertInto("economy_requests")
    .values({ account_id: accountId, day, request_id: checkInOn(day), placement: checkInPlacement })
    .onConflict((conflict) => conflict.doNothing())
    .returning("day")
    .executeTakeFirst();
  return stored !== undefined;
}

/** How often each reward was given on a day. */
async function rewardsOn(changing: Changing, { accountId, day }: Pick<Account, "accountId" | "day">) {
  const counts = await changing
    .selectFrom("economy_requests")
    .select((by) => ["placement", by.fn.countAll<number>().as("count")])
    .where("account_id", "=", accountId)
    .where("day", "=", day)
    .where("placement", "is not", null)
    .groupBy("placement")
    .execute();
  const byPlacement = new Map(counts.map(({ placement, count }) => [placement, Number(count)]));
  return (placement: RewardPlacement | typeof checkInPlacement) => byPlacement.get(placement) ?? 0;
}

async function unknownClaims(
  changing: Changing,
  accountId: number,
  claims: readonly Claim[],
): Promise<Claim[]> {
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

/** Grants those that were not granted before, as far as the day's caps go. */
async function grantClaims(
  changing: Changing,
  { accountId, day }: Pick<Account, "accountId" | "day">,
  claims: readonly Claim[],
): Promise<Reward[]> {
  const unknown = await unknownClaims(changing, accountId, claims);
  if (unknown.length === 0) return [];
  const before = await rewardsOn(changing, { accountId, day });
  const earned: Reward[] = [];
  for (const placement of new Set(unknown.map((claim) => claim.ad_placement_id))) {
    // Those beyond the cap leave nothing behind, or one account could fill the disk with them.
    const granted = unknown
      .filter((claim) => claim.ad_placement_id === placement)
      .slice(0, Math.max(0, rewards[placement].cap - before(placement)));
    if (granted.length === 0) continue;
    // All at once: each would have a turn of its own otherwise, while everybody else waits.
    await changing
      .insertInto("economy_requests")
      .values(granted.map(({ request_id }) => ({ account_id: accountId, day, request_id, placement })))
      .execute();
    earned.push(...granted.map(() => rewards[placement]));
  }
  return earned;
}

/** What the answers about energy and gems have in common. */
function profileOf(account: Account, given: Awaited<ReturnType<typeof rewardsOn>>) {
  const refills = given("energy_replenish");
  return {
    ...poolsOf(account),
    total_energy: energyOf(account),
    total_gems: gemsOf(account),
    user_level: levelOfXp(account.userXp).level,
    daily_ad_energy_times: refills,
    ad_remain_times: refillsLeft(refills),
    daily_ad_study_double_times: given("study_double"),
  };
}

/** Energy, gems and experience. The phones say what was studied; what it is worth is decided here. */
export const economy = subject<EconomyTables & AttemptTables & Pick<AccountTables, "accounts">>({
  name: "economy",
  migrations: economyMigrations,
  serve(api, { database, now, settings }) {
    api.answer(contract.fetchEnergyProfile, ({ date }, { accountId }) =>
      database.transaction().execute(async (changing) => {
        const account = await openAccount(changing, { accountId, date, now: now() });
        await saveAccount(changing, account);
        const today = await changing
          .selectFrom("economy_days")
          .select("cards")
          .where("account_id", "=", accountId)
          .where("day", "=", account.day)
          .executeTakeFirst();
        const given = await rewardsOn(changing, account);
        const level = levelOfXp(account.userXp);
        return {
          ...profileOf(account, given),
          user_id: accountId,
          energy_unlimited: settings.energyUnlimited,
          level_title: level.title.zh,
          level_title_i18n: level.title,
          next_level_xp: nextLevelXpOf(level),
          current_base_capacity: level.energy,
          current_gems_capacity: level.gems,
          global_card_count_today: today?.cards ?? 0,
          checked_in: given(checkInPlacement) > 0,
          level_configs: levelConfigs,
          last_reset_date: account.day,
          server_now_ms: now(),
        };
      }),
    );

    api.answer(contract.syncStudy, async (report, { accountId, loginId }) => {
      await database.transaction().execute(async (changing) => {
        if (await isTooOften("reports of study", { database: changing, now: now(), most: reportsAnHour }))
          throw tooMany(tooManyReports);
        const day = learnerDay(report.date, now());
        const account = await openAccount(changing, { accountId, date: day, now: now() });
        const told = {
          account_id: accountId,
          login_id: loginId,
          request_id: report.request_id ?? randomUUID(),
          day,
          number: report.number ?? null,
        };
        if (!(await isNewReport(changing, told))) return;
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
        const xp = studyXp(account.userXp, { xp: report.study_xp, before: stored?.study_xp ?? 0 });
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
        const earned: Reward[] = [];
        if (report.checked_in && (await checkIn(changing, { accountId, day }))) earned.push(checkInReward);
        earned.push(...(await grantClaims(changing, { accountId, day }, report.claims)));
        const studied = {
          xp,
          rewards: earned,
          energySpent: settings.energyUnlimited ? 0 : report.energy_consumed,
          gemsSpent: report.gems_spent,
        };
        const next = afterStudy(account, studied, day === account.day);
        await saveAccount(changing, withXpOfGuest(next, report.guest_xp, account));
      });
    });

    api.answer(contract.claimReward, ({ ad_placement_id: placement, date, request_id }, { accountId }) =>
      database.transaction().execute(async (changing) => {
        const account = await openAccount(changing, { accountId, date, now: now() });
        const { energy, gems, xp } = rewards[placement];
        const claim = { ad_placement_id: placement, request_id: request_id ?? randomUUID() };
        const isNew = (await unknownClaims(changing, accountId, [claim])).length > 0;
        const granted = await grantClaims(changing, account, [claim]);
        if (isNew && granted.length === 0) throw new Refusal(economyCodes.dailyCap, rewardUsedUp(placement));
        const after = granted.reduce(withReward, account);
        await saveAccount(changing, after);
        return {
          placement_id: placement,
          is_level_up: levelOfXp(after.userXp).level > levelOfXp(account.userXp).level,
          reward_energy: energy,
          reward_gems: gems,
          reward_xp: xp,
          ...profileOf(after, await rewardsOn(changing, account)),
        };
      }),
    );
  },
});
