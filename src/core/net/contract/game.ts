import * as v from "valibot";
import { camelKeys } from "../../text/keyCase";
import { channel, type MessageOf } from "./channel";
import { day } from "./economy";
import { endpoint } from "./endpoint";
import { gameModes, usualRounds } from "./gameModes";
import { gameTimes } from "./gameTimes";
import { id, requestId } from "./values";

export const aiDifficulties = ["easy", "medium", "hard"] as const;
export type AiDifficulty = (typeof aiDifficulties)[number];

/** AI players have the uids from here on. The first one is no player: it wins when a team loses. */
export const firstAiUid = 999_000;
export const isAiPlayer = (uid: number) => uid >= firstAiUid && uid <= 999_999;

const whole = (usual: number) => v.nullish(v.pipe(v.number(), v.integer()), usual);
const text = (usual = "") => v.nullish(v.string(), usual);
const flag = (usual = false) => v.nullish(v.boolean(), usual);
/** A player's uid. 0 means nobody, and so does a missing value. */
const uid = v.nullish(v.pipe(v.number(), v.integer()));
const indexes = v.nullish(v.array(v.pipe(v.number(), v.integer())), []);
const texts = v.nullish(v.array(v.pipe(v.unknown(), v.transform(String))), []);

/** Converts names such as `round_index` to `roundIndex`. */
const record = <const Entries extends v.ObjectEntries>(entries: Entries) =>
  v.pipe(
    v.object(entries),
    v.transform((value) => camelKeys(value)),
  );

const question = {
  card_id: whole(0),
  quiz_type: text("single"),
  stem: text(),
  options: texts,
  /** Empty until the round is over. */
  correct_indexes: indexes,
  explanation: text(),
};
const roundQuestion = record(question);
export type GameRoundQuestion = v.InferOutput<typeof roundQuestion>;

const player = record({
  uid: whole(0),
  name: text("学习伙伴"),
  avatar: text(),
  hp: whole(100),
  combo: whole(0),
  is_ready: flag(),
  has_answered: flag(),
  /** The bet: 1 to 3. */
  confidence: whole(0),
  bet_locked: flag(),
  time_spent_ms: whole(0),
  /** Below 0 while it is unknown. */
  correct_count: whole(-1),
  /** The questions that this player had to answer. */
  asked_count: whole(0),
  /** The rounds that this player has won, in the mode with bets. */
  wins: whole(0),
  /** The player has given up, or was away for too long. */
  has_left: flag(),
});
export type GamePlayerState = v.InferOutput<typeof player>;

const playerResult = record({
  uid: whole(0),
  is_correct: flag(),
  correct_count: whole(-1),
  asked_count: whole(0),
  wins: whole(0),
  hp_left: whole(0),
  answer_indexes: indexes,
  confidence: whole(0),
  time_spent_ms: whole(0),
  answered: flag(true),
});
export type GamePlayerRoundResult = v.InferOutput<typeof playerResult>;

const roundResult = record({
  correct_indexes: indexes,
  explanation: text(),
  results: v.nullish(v.array(playerResult), []),
  /** The winner of the round, in the mode with bets. */
  winner_uid: uid,
  intercept_player: uid,
  /** "all_buzz_failed" if every player who could buzz was wrong, "no_buzz" if no other player wanted to. */
  void_reason: text(),
  /** Identifies the card for learners with its deck: the note's permanent id, and the template's number. */
  note_guid: text(),
  card_ord: whole(0),
});
export type GameRoundResult = v.InferOutput<typeof roundResult>;

/** Unknown modes are played like the default one. */
const mode = v.nullish(v.fallback(v.picklist(gameModes), "survival"), "survival");

/** The status of a room: the server's name for it, and the app's. */
export const roomStatuses = {
  WAITING: "waiting",
  STARTING: "starting",
  ROUND_BET: "betting",
  IN_ROUND: "inRound",
  ROUND_ACTION: "inRound",
  ROUND_INTERCEPT: "inRound",
  ROUND_SETTLE: "roundSettle",
  GAME_OVER: "gameOver",
} as const;
type GameRoomStatus = "idle" | (typeof roomStatuses)[keyof typeof roomStatuses];

const roomState = v.pipe(
  record({
    room_id: text(),
    mode,
    deck_id: whole(0),
    status: text("WAITING"),
    current_round: whole(0),
    total_rounds: whole(10),
    countdown: whole(0),
    bet_countdown: whole(0),
    bet_deadline: whole(0),
    question: v.nullish(roundQuestion),
    players: v.nullish(v.array(player), []),
    winner_uid: uid,
    round_result: v.nullish(roundResult),
    active_player: uid,
    spinner: uid,
    intercept_player: uid,
    is_intercept_stage: flag(),
    intercept_sec: whole(0),
    buzz_lock_sec: whole(0),
  }),
  v.transform((state) => ({
    ...state,
    status: (roomStatuses[state.status as keyof typeof roomStatuses] ?? "idle") as GameRoomStatus,
    isInterceptStage: state.isInterceptStage || state.status === "ROUND_INTERCEPT",
  })),
);
export type GameRoomState = v.InferOutput<typeof roomState>;

const weakPoint = record({ title: text(), accuracy: v.nullish(v.number(), 0), comment: text() });
export type GameWeakPoint = v.InferOutput<typeof weakPoint>;

const analysisReport = record({
  weak_points: v.nullish(v.array(weakPoint), []),
  overall_comment: texts,
});
export type GameAnalysisReport = v.InferOutput<typeof analysisReport>;

const gameStart = record({
  total_rounds: v.nullish(v.pipe(v.number(), v.integer())),
  mode: v.fallback(v.nullish(v.picklist(gameModes)), undefined),
});
/** 0 for a draw. In a relay, players of a winning team get their own uid, and losing ones `firstAiUid`. */
const gameOver = record({ winner_uid: uid });
const roundIndex = v.nullish(v.pipe(v.number(), v.integer()));

const whole0 = v.pipe(v.number(), v.integer(), v.minValue(0));
/** The learner's choices for a match. After a lost connection, the app has to send them again. */
const matchOptions = {
  mode: v.picklist(gameModes),
  deck_id: id,
  is_sync_fsrs: v.optional(v.boolean(), false),
  is_ai_mode: v.optional(v.boolean(), false),
  ai_difficulty: v.optional(v.picklist(aiDifficulties), "medium"),
  target_rounds: v.optional(whole0, 0),
  question_seconds: v.optional(whole0, 0),
  bet_seconds: v.optional(whole0, 0),
  /** The ticket from `startBattle`. */
  ticket: v.pipe(v.string(), v.maxLength(64)),
  nickname: v.optional(v.string(), ""),
  avatar: v.optional(v.string(), ""),
};
const roomId = v.pipe(v.string(), v.maxLength(64));
/** Part of each action in a round. The index shows if it arrives too late, in the next round. */
const inRound = { room_id: roomId, round_index: v.optional(whole0) };

/** A match, from the search for an opponent to the end. */
export const gameChannel = channel({
  path: "/app/game/ws",
  // `uid` only makes the URL readable. The server relies on the ticket from `fetchSocketTicket`.
  query: v.object({ uid: v.optional(v.string()), ticket: v.pipe(v.string(), v.regex(/^[\w-]+$/)) }),
  fromApp: {
    match_join: record({ ...matchOptions, room_type: v.optional(v.string(), "rank") }),
    match_cancel: record({}),
    join_room: record({ ...matchOptions, room_id: roomId }),
    ready: record({ room_id: roomId }),
    submit_answer: record({
      ...inRound,
      selected_indexes: v.pipe(v.array(whole0), v.maxLength(26)),
      time_spent_ms: v.optional(v.number(), 0),
    }),
    wheel_done: record(inRound),
    place_bet: record({ ...inRound, level: v.pipe(whole0, v.minValue(1), v.maxValue(3)) }),
    buzz_in: record(inRound),
  },
  fromServer: {
    match_enqueued: record({ ai_fallback_after_ms: whole(10_000) }),
    match_found: record({
      room_id: text(),
      is_ai_fallback: flag(),
      opponent: v.nullish(record({ name: text() }), { name: "" }),
    }),
    room_state: roomState,
    "game.start": gameStart,
    round_start: gameStart,
    "round.bet_start": record({
      round_index: roundIndex,
      bet_sec: whole(gameTimes.bet),
      bet_deadline: whole(0),
      total_rounds: roundIndex,
    }),
    "blind.bet_locked": record({ uid, level: whole(0) }),
    "round.question": record({
      ...question,
      /** The same index again if a team was wrong and retries the question. */
      round_index: roundIndex,
      total_rounds: roundIndex,
      countdown_sec: whole(gameTimes.answer),
      /** The player who answers. 0 if all do, or if somebody has to buzz first. In the arena the champion. */
      active_player: uid,
      /** The player who turns the wheel. In the arena, the challenger, who answers as well. */
      spinner: uid,
      buzz_lock_sec: whole(0),
    }),
    "round.intercept": record({
      intercept_player: uid,
      active_player: uid,
      duration_sec: whole(gameTimes.intercept),
      /** "wrong_answer" or "timeout". */
      reason: text(),
    }),
    "round.result": roundResult,
    "player.answered": record({ uid }),
    "player.left": record({ uid }),
    "speed.buzzed": record({ active_player: uid }),
    "speed.reopen": record({ failed_uid: uid, all_failed: flag() }),
    "item.used": record({ item_code: text(), extend_sec: roundIndex }),
    "game.over": gameOver,
    game_over: gameOver,
    "game.analysis": analysisReport,
    "game.error": record({ msg: text() }),
  },
});

export type GameMessage = MessageOf<typeof gameChannel.fromServer>;

/** Returns a ticket that opens the WebSocket once, within a minute. */
export const fetchSocketTicket = endpoint({
  method: "POST",
  path: "/app/game/ws-ticket",
  data: v.object({ ticket: text() }),
  needsLogin: true,
  priority: "high",
});

const modeConfig = v.pipe(
  record({
    id: whole(0),
    mode_code: text(),
    mode_name: text(),
    /** Gems for each round. */
    cost_amount: whole(1),
    /** 1 while it can be played. */
    status: whole(1),
    /** The reason why it cannot be played. */
    remark: text(),
    default_total_rounds: roundIndex,
    default_answer_sec: whole(15),
    default_bet_sec: whole(gameTimes.bet),
  }),
  v.transform((config) => ({
    ...config,
    defaultTotalRounds: config.defaultTotalRounds ?? usualRounds(config.modeCode),
  })),
);
export type GameModeConfig = v.InferOutput<typeof modeConfig>;

export const fetchModeConfigs = endpoint({
  method: "GET",
  path: "/app/game/mode-configs",
  data: v.object({ list: v.nullish(v.array(modeConfig), []) }),
});

const stats = record({
  today_battles: whole(0),
  today_wins: whole(0),
  recent_battles: whole(0),
  recent_wins: whole(0),
  current_win_streak: whole(0),
  /** 0 to 1. */
  win_rate: v.nullish(v.number(), 0),
});
export type GameStats = v.InferOutput<typeof stats>;

export const fetchGameStats = endpoint({
  method: "GET",
  path: "/app/game/stats",
  request: v.object({ date: v.optional(day) }),
  data: stats,
  needsLogin: true,
});

/** What the learner got wrong in a match. Empty while the match is running. */
export const fetchGameAnalysis = endpoint({
  method: "GET",
  path: "/app/game/analysis",
  request: v.object({ room_id: roomId }),
  data: v.nullish(analysisReport),
  needsLogin: true,
});

/** Tells the server in advance which deck will be played. */
export const prewarmQuiz = endpoint({
  method: "POST",
  path: "/app/game/quiz/prewarm",
  request: v.object({ deck_id: id, limit: v.optional(whole0, 10) }),
  needsLogin: true,
});

const pool = v.nullish(v.pipe(v.number(), v.integer()));

/** Charges the gems for a match. They are refunded if it does not take place. */
export const startBattle = endpoint({
  method: "POST",
  path: "/app/game/pve/start",
  request: v.object({
    deck_id: id,
    mode: v.picklist(gameModes),
    target_rounds: v.optional(whole0),
    date: v.optional(day),
    request_id: v.optional(requestId),
  }),
  data: record({
    battle_ticket: text(),
    /** Fewer than requested if the deck has too few questions. Only these are charged. */
    total_rounds: roundIndex,
    user_xp: pool,
    daily_base_energy: pool,
    daily_extra_energy: pool,
    daily_base_gems: pool,
    daily_extra_gems: pool,
    permanent_gems: pool,
  }),
  needsLogin: true,
});

/** The rewards of a match, by the server's own record. A repeated request changes nothing. */
export const finishBattle = endpoint({
  method: "POST",
  path: "/app/game/pve/finish",
  request: v.object({
    battle_ticket: v.pipe(v.string(), v.maxLength(64)),
    deck_id: id,
    correct_count: v.optional(v.number(), 0),
    total_count: v.optional(v.number(), 0),
    date: v.optional(day),
    request_id: v.optional(requestId),
  }),
  data: record({
    gained_xp: pool,
    user_xp: pool,
    user_level: pool,
    reward_energy: pool,
    daily_base_energy: pool,
    daily_extra_energy: pool,
    /** After the refund for rounds that were not played. */
    daily_base_gems: pool,
    daily_extra_gems: pool,
    permanent_gems: pool,
    lottery_hit: flag(),
    is_level_up: flag(),
  }),
  needsLogin: true,
  priority: "high",
});

export const gameCodes = {
  closed: 3001,
  /** The deck has too few questions. */
  noQuestions: 3002,
  /** The match is not over, or was never played. */
  notPlayed: 3003,
} as const;
