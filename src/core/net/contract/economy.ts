import * as v from "valibot";
import { clamp } from "../../text/clamp";
import { endpoint } from "./endpoint";
import { requestId, textsByLanguage } from "./values";

/** A whole number, or its usual value where the server says nothing. */
const whole = (usual: number) => v.nullish(v.pipe(v.number(), v.integer()), usual);
/** Larger amounts may come with a fraction, which counts for nothing. */
const amount = (usual: number) => v.pipe(v.nullish(v.number(), usual), v.transform(Math.trunc));
const text = v.nullish(v.string(), "");

export const levelConfig = v.object({
  level: whole(1),
  title: text,
  battle_title: text,
  title_i18n: textsByLanguage,
  battle_title_i18n: textsByLanguage,
  min_xp: amount(0),
  base_energy: whole(50),
  base_gems: whole(10),
  daily_xp_cap: amount(200),
  remark: text,
  ad_energy_daily_cap: whole(3),
  ad_energy_reward: whole(20),
  ad_gem_daily_cap: whole(3),
  ad_gem_reward: whole(5),
  ad_study_double_daily_cap: whole(5),
  ad_study_double_reward_energy: whole(5),
  ad_study_double_reward_xp: amount(30),
  ad_game_double_daily_cap: whole(5),
  ad_game_double_reward_energy: whole(2),
  ad_game_double_reward_gems: whole(3),
  ad_game_double_reward_xp: amount(20),
});

/** What a learner has today. The phone keeps it in the same form. */
export const energyProfile = v.pipe(
  v.object({
    user_id: whole(0),
    user_level: whole(1),
    level_title: text,
    level_title_i18n: textsByLanguage,
    user_xp: amount(0),
    daily_base_energy: whole(50),
    daily_extra_energy: whole(0),
    total_energy: v.nullish(v.pipe(v.number(), v.integer())),
    energy_unlimited: v.nullish(v.boolean(), false),
    daily_base_gems: whole(10),
    daily_extra_gems: whole(0),
    permanent_gems: whole(0),
    total_gems: v.nullish(v.pipe(v.number(), v.integer())),
    daily_ad_energy_times: whole(0),
    ad_remain_times: v.nullish(v.pipe(v.number(), v.integer())),
    global_card_count_today: whole(0),
    /** The reward for the day was given, maybe on another phone. */
    checked_in: v.nullish(v.boolean(), false),
    current_base_capacity: whole(50),
    current_gems_capacity: whole(10),
    next_level_xp: amount(100),
    level_configs: v.nullish(v.array(levelConfig), []),
    last_reset_date: text,
    server_now_ms: amount(0),
  }),
  v.transform((profile) => ({
    ...profile,
    total_energy: profile.total_energy ?? profile.daily_base_energy + profile.daily_extra_energy,
    total_gems:
      profile.total_gems ?? profile.daily_base_gems + profile.daily_extra_gems + profile.permanent_gems,
    ad_remain_times: profile.ad_remain_times ?? clamp(3 - profile.daily_ad_energy_times, 0, 3),
  })),
);

/** The learner's day. A month of a hundred days would bring a hundred days' energy. */
export const day = v.pipe(
  v.string(),
  v.isoDate(),
  v.check((text) => new Date(text).getUTCDate() === Number(text.slice(-2))),
);
const count = v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(100_000));

/** `date` is the learner's day: theirs may begin long before the server's. */
export const fetchEnergyProfile = endpoint({
  method: "GET",
  path: "/app/energy/profile",
  request: v.object({ date: v.optional(day) }),
  data: energyProfile,
  needsLogin: true,
});

const rewardPlacements = ["energy_replenish", "gem_replenish", "study_double", "game_double"] as const;
export type RewardPlacement = (typeof rewardPlacements)[number];

/** For a day on which something was studied, once. */
export const checkInReward = { energy: 5, xp: 30 } as const;

/** So many of a guest's days can still go to an account. */
export const daysOfGuest = 30;

/**
 * Tells what was studied on a day, and what was earned and spent by it without asking the server. It may be told weeks
 * later: energy and gems of a day are gone with it, experience stays.
 */
export const syncStudy = endpoint({
  method: "POST",
  path: "/app/energy/sync-study",
  request: v.object({
    date: day,
    study_count: count,
    energy_consumed: count,
    study_xp: v.optional(count, 0),
    /** For what the phone does by itself. What the server does, it takes the gems for. */
    gems_spent: v.optional(count, 0),
    checked_in: v.optional(v.boolean(), false),
    /** Rewards that the phone granted while the server did not answer. It may have heard of them all the same. */
    claims: v.optional(
      v.pipe(
        v.array(v.object({ ad_placement_id: v.picklist(rewardPlacements), request_id: requestId })),
        v.maxLength(100),
      ),
      [],
    ),
    /** All the experience that a guest had when they signed in. The account has no less from then on. */
    guest_xp: v.optional(v.pipe(v.number(), v.integer(), v.minValue(0)), 0),
    request_id: v.optional(requestId),
  }),
  needsLogin: true,
  turn: "last",
});

/** What is absent from an answer stays as it was. */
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
  }),
  needsLogin: true,
});

export const economyCodes = { dailyCap: 2001, tooFewGems: 2002 } as const;
