import * as v from "valibot";
import { camelKeys } from "../../text/keyCase";
import { energyOf, gemsOf } from "./EconomyPools";
import { type EconomyLevel, economyLevels, nextLevelXpOf } from "./economyLevels";
import { endpoint } from "./endpoint";
import { refillsLeft, rewardPlacements, rewards } from "./rewards";
import { requestId, textsByLanguage } from "./values";

const whole = (usual: number) => v.nullish(v.pipe(v.number(), v.integer()), usual);
/** Larger amounts may have a fraction, which is cut off. */
const amount = (usual: number) => v.pipe(v.nullish(v.number(), usual), v.transform(Math.trunc));
const text = v.nullish(v.string(), "");

const [firstLevel] = economyLevels as [EconomyLevel];

/** The values of a level, in the format that the server sends and the phone stores. */
export const levelConfig = v.object({
  level: whole(1),
  title: text,
  battle_title: text,
  title_i18n: textsByLanguage,
  battle_title_i18n: textsByLanguage,
  min_xp: amount(0),
  base_energy: whole(firstLevel.energy),
  base_gems: whole(firstLevel.gems),
  daily_xp_cap: amount(firstLevel.dailyXpCap),
  remark: text,
  ad_energy_daily_cap: whole(rewards.energy_replenish.cap),
  ad_energy_reward: whole(rewards.energy_replenish.energy),
  ad_gem_daily_cap: whole(rewards.gem_replenish.cap),
  ad_gem_reward: whole(rewards.gem_replenish.gems),
  ad_study_double_daily_cap: whole(rewards.study_double.cap),
  ad_study_double_reward_energy: whole(rewards.study_double.energy),
  ad_study_double_reward_xp: amount(rewards.study_double.xp),
  ad_game_double_daily_cap: whole(rewards.game_double.cap),
  ad_game_double_reward_energy: whole(rewards.game_double.energy),
  ad_game_double_reward_gems: whole(rewards.game_double.gems),
  ad_game_double_reward_xp: amount(rewards.game_double.xp),
});

export const levelConfigOf = ({ level, minXp, energy, gems, dailyXpCap, title, battleTitle }: EconomyLevel) =>
  v.parse(levelConfig, {
    level,
    title: title.zh,
    battle_title: battleTitle.zh,
    title_i18n: title,
    battle_title_i18n: battleTitle,
    min_xp: minXp,
    base_energy: energy,
    base_gems: gems,
    daily_xp_cap: dailyXpCap,
  });

/** What a learner has today. The phone stores it in the same format. */
export const energyProfile = v.pipe(
  v.object({
    user_id: whole(0),
    user_level: whole(1),
    level_title: text,
    level_title_i18n: textsByLanguage,
    user_xp: amount(0),
    daily_base_energy: whole(firstLevel.energy),
    daily_extra_energy: whole(0),
    total_energy: v.nullish(v.pipe(v.number(), v.integer())),
    energy_unlimited: v.nullish(v.boolean(), false),
    daily_base_gems: whole(firstLevel.gems),
    daily_extra_gems: whole(0),
    permanent_gems: whole(0),
    total_gems: v.nullish(v.pipe(v.number(), v.integer())),
    daily_ad_energy_times: whole(0),
    ad_remain_times: v.nullish(v.pipe(v.number(), v.integer())),
    daily_ad_study_double_times: whole(0),
    global_card_count_today: whole(0),
    /** Whether the reward for the day was granted, maybe on another phone. */
    checked_in: v.nullish(v.boolean(), false),
    current_base_capacity: whole(firstLevel.energy),
    current_gems_capacity: whole(firstLevel.gems),
    next_level_xp: amount(nextLevelXpOf(firstLevel)),
    level_configs: v.nullish(v.array(levelConfig), []),
    last_reset_date: text,
    server_now_ms: amount(0),
  }),
  v.transform((profile) => {
    const pools = camelKeys(profile);
    return {
      ...profile,
      total_energy: profile.total_energy ?? energyOf(pools),
      total_gems: profile.total_gems ?? gemsOf(pools),
      ad_remain_times: profile.ad_remain_times ?? refillsLeft(profile.daily_ad_energy_times),
    };
  }),
);

/** The learner's date. `isoDate` accepts February 30, and such days would bring additional energy. */
export const day = v.pipe(
  v.string(),
  v.isoDate(),
  v.check((text) => new Date(text).getUTCDate() === Number(text.slice(-2))),
);
const count = v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(100_000));

/** `date` is the learner's date, which may differ from the server's. */
export const fetchEnergyProfile = endpoint({
  method: "GET",
  path: "/app/energy/profile",
  request: v.object({ date: v.optional(day) }),
  data: energyProfile,
  needsLogin: true,
});

/** How many days of a guest's study an account can take over. */
export const daysOfGuest = 30;

/**
 * Reports what was studied on a day, and what the phone has earned and spent for it without the server. The
 * report may arrive weeks later. Then only the experience counts, since energy and gems expire with the day.
 */
export const syncStudy = endpoint({
  method: "POST",
  path: "/app/energy/sync-study",
  request: v.object({
    date: day,
    study_count: count,
    energy_consumed: count,
    study_xp: v.optional(count, 0),
    /** Gems for what the phone does itself. The server charges those for its own work. */
    gems_spent: v.optional(count, 0),
    checked_in: v.optional(v.boolean(), false),
    /** Rewards that the phone granted without a response. The server may have granted them, too. */
    claims: v.optional(
      v.pipe(
        v.array(v.object({ ad_placement_id: v.picklist(rewardPlacements), request_id: requestId })),
        v.maxLength(100),
      ),
      [],
    ),
    /** A guest's total experience at the time of the login. The account gets at least as much. */
    guest_xp: v.optional(v.pipe(v.number(), v.integer(), v.minValue(0)), 0),
    request_id: v.optional(requestId),
    /**
     * Rises with each report of a phone. A report that arrives after a later one was delayed, and the phone
     * has already sent its content again.
     */
    number: v.optional(v.pipe(v.number(), v.integer(), v.minValue(0))),
  }),
  needsLogin: true,
  priority: "low",
});

/** A value that is missing in the response stays unchanged. */
const pool = v.nullish(v.pipe(v.number(), v.integer()));

export const claimReward = endpoint({
  method: "POST",
  path: "/app/energy/ad-reward",
  request: v.object({
    ad_placement_id: v.picklist(rewardPlacements),
    date: v.optional(day),
    request_id: v.optional(requestId),
  }),
  data: v.object({
    placement_id: text,
    is_level_up: v.nullish(v.boolean(), false),
    reward_energy: whole(0),
    reward_gems: whole(0),
    reward_xp: amount(0),
    total_energy: pool,
    daily_base_energy: pool,
    daily_extra_energy: pool,
    total_gems: pool,
    daily_base_gems: pool,
    daily_extra_gems: pool,
    permanent_gems: pool,
    user_xp: v.nullish(v.pipe(v.number(), v.transform(Math.trunc))),
    user_level: pool,
    ad_remain_times: pool,
    daily_ad_energy_times: pool,
    daily_ad_study_double_times: pool,
  }),
  needsLogin: true,
});

export const economyCodes = { dailyCap: 2001, tooFewGems: 2002 } as const;
