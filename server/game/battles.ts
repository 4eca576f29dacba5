import { randomUUID } from "node:crypto";
import type { Selectable, Transaction } from "kysely";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { gameCodes } from "../../src/core/net/contract/game";
import { type GameMode, roundsWith } from "../../src/core/net/contract/gameModes";
import type { AccountTables } from "../account/tables";
import type { AccountId } from "../core/Api";
import { Refusal } from "../core/Refusal";
import type { Database } from "../database/openDatabase";
import { chargeGems, releaseGems, reserveGems } from "../economy/gems";
import { grant } from "../economy/grant";
import { learnerDay } from "../economy/learnerDay";
import { type Balance, lockBalance } from "../economy/lockBalance";
import type { EconomyTables } from "../economy/tables";
import { countQuestions } from "../market/questions";
import type { MarketTables } from "../market/tables";
import type { SupportTables } from "../support/tables";
import type { GameRecord } from "./gameRecord";
import { modeRules } from "./room/modeRules";
import type { GameTables } from "./tables";

export type Tables = GameTables & EconomyTables & MarketTables & AccountTables & SupportTables;
export type Battle = Selectable<GameTables["game_battles"]>;

/** How long an unused ticket is valid. */
const unusedMs = 60_000;
/** Longer than any match. Afterwards the gems are released, even if the process has crashed. */
const maxMatchMs = 30 * 60_000;
const storageMs = 90 * 24 * 3600_000;
const maxRounds = 20;
const xpForAnswer = 5;
const lottery = { chance: 0.2, energy: 5 };

const noQuestions = () =>
  new Refusal(gameCodes.noQuestions, {
    zh: "这个卡包能出的题太少，请换一个卡包",
    en: "This deck has too few questions for a game. Please choose another one.",
  });
const noDeck = () =>
  new Refusal(apiCodes.notFound, {
    zh: "该卡包已下架，请换一个卡包",
    en: "This deck is no longer available. Please choose another one.",
  });
const modeClosed = () =>
  new Refusal(gameCodes.closed, {
    zh: "该对战模式暂时维护中，请选择其他模式",
    en: "This mode is down for maintenance. Please choose another one.",
  });

interface BattleRequest {
  readonly accountId: AccountId;
  readonly deckId: number;
  readonly mode: GameMode;
  readonly rounds: number | undefined;
  readonly date: string | undefined;
  readonly requestId: string | undefined;
}

/**
 * Reserves the gems for a match and returns its ticket. A retry with the same `requestId` returns the same
 * one. The match has fewer rounds than requested if the deck has too few questions.
 */
export async function startBattle(
  database: Database<Tables>,
  { accountId, deckId, mode, rounds: requestedRounds, date, requestId = randomUUID() }: BattleRequest,
  now: number,
): Promise<{ battle: Pick<Battle, "ticket" | "rounds">; balance: Balance }> {
  const rules = modeRules[mode];
  if (!rules.isOpen) throw modeClosed();
  const questions = await countQuestions(database, deckId);
  if (questions === undefined) throw noDeck();
  const rounds = roundsWith(questions, {
    mode,
    wanted: Math.min(requestedRounds || rules.rounds, maxRounds),
  });
  if (rounds < 2) throw noQuestions();

  const day = learnerDay(date, now);
  return database.transaction().execute(async (transaction) => {
    const balance = () => lockBalance(transaction, { accountId, date, now });
    const previousBattle = await transaction
      .selectFrom("game_battles")
      .select(["ticket", "rounds"])
      .where("account_id", "=", accountId)
      .where("request_id", "=", requestId)
      .executeTakeFirst();
    if (previousBattle) return { battle: previousBattle, balance: await balance() };
    await refundUnused(transaction, accountId, now);
    const battle = {
      ticket: randomUUID(),
      account_id: accountId,
      request_id: requestId,
      deck_id: deckId,
      mode,
      rounds,
      gems: rounds * rules.price,
      day,
      state: "paid" as const,
      expires_at: new Date(now + unusedMs),
    };
    await transaction.insertInto("game_battles").values(battle).execute();
    await reserveGems(transaction, paymentOf(battle, now), unusedMs);
    return { battle, balance: await balance() };
  });
}

type PaidBattle = Pick<Battle, "ticket" | "account_id" | "gems" | "day">;

const paymentOf = ({ ticket, account_id, gems, day }: PaidBattle, now: number) => ({
  accountId: account_id,
  requestId: `game ${ticket}`,
  gems,
  date: day,
  now,
});

/** Refunds unused tickets, for example of a request whose response was lost. Also deletes old matches. */
async function refundUnused(transaction: Transaction<Tables>, accountId: AccountId, now: number) {
  await transaction
    .deleteFrom("game_battles")
    .where("account_id", "=", accountId)
    .where("expires_at", "<", new Date(now - storageMs))
    .execute();
  const unusedBattles = await transaction
    .updateTable("game_battles")
    .set({ state: "returned" })
    .where("account_id", "=", accountId)
    .where("state", "=", "paid")
    .where("ticket", "not in", transaction.selectFrom("game_waiting").select("ticket"))
    .returningAll()
    .execute();
  for (const battle of unusedBattles) await releaseGems(transaction, paymentOf(battle, now));
}

/**
 * Returns the match of a ticket that is valid or in use, or else `undefined`. A ticket that is about to
 * expire is extended, so that the learner has at least half a minute.
 */
export async function takeTicket(
  database: Database<Tables>,
  { ticket, accountId }: { ticket: string; accountId: AccountId },
  now: number,
): Promise<Battle | undefined> {
  return database.transaction().execute(async (transaction) => {
    const battle = await transaction
      .selectFrom("game_battles")
      .selectAll()
      .where("ticket", "=", ticket)
      .where("account_id", "=", accountId)
      .forUpdate()
      .executeTakeFirst();
    if (battle?.state === "playing") return battle;
    const expiresAt = battle?.expires_at.getTime() ?? 0;
    if (battle?.state !== "paid" || expiresAt < now) return undefined;
    if (expiresAt > now + unusedMs / 2) return battle;
    await transaction
      .updateTable("game_battles")
      .set({ expires_at: new Date(now + unusedMs) })
      .where("ticket", "=", ticket)
      .execute();
    await reserveGems(transaction, paymentOf(battle, now), unusedMs);
    return battle;
  });
}

/** Starts a match. Its gems stay reserved until it is over. Tickets that were refunded are skipped. */
export async function enterBattles(
  transaction: Transaction<Tables>,
  { tickets, roomId }: { tickets: readonly string[]; roomId: string },
  now: number,
) {
  const battles = await transaction
    .updateTable("game_battles")
    .set({ state: "playing", room_id: roomId })
    .where("ticket", "in", tickets)
    .where("state", "=", "paid")
    .returningAll()
    .execute();
  for (const battle of battles) await reserveGems(transaction, paymentOf(battle, now), maxMatchMs);
}

/** What to refund: a ticket that has found no match yet, or the match in this room. */
export type RefundTarget =
  | { readonly accountId: AccountId; readonly ticket: string }
  | { readonly accountId: AccountId; readonly roomId: string };

/** Refunds the gems. Repeated calls have no effect. */
export async function refundBattle(database: Database<Tables>, target: RefundTarget, now: number) {
  await database.transaction().execute(async (transaction) => {
    const ofAccount = transaction
      .updateTable("game_battles")
      .set({ state: "returned" })
      .where("account_id", "=", target.accountId);
    const battle = await ("ticket" in target
      ? ofAccount.where("ticket", "=", target.ticket).where("state", "=", "paid")
      : ofAccount.where("room_id", "=", target.roomId).where("state", "=", "playing")
    )
      .returningAll()
      .executeTakeFirst();
    if (battle) await releaseGems(transaction, paymentOf(battle, now));
  });
}

export interface BattleResult {
  readonly ticket: string;
  readonly hasWon: boolean;
  /** False if the player gave up, and so earns nothing. */
  readonly hasStayed: boolean;
  /** How many rounds to refund. */
  readonly unplayedRounds: number;
  readonly record: GameRecord;
}

/** Charges the gems and grants the rewards. Returns the XP, or `undefined` if the match was already over. */
export async function endBattle(
  database: Database<Tables>,
  { ticket, hasWon, hasStayed, unplayedRounds, record }: BattleResult,
  { now, random }: { now: number; random: () => number },
): Promise<number | undefined> {
  const xp = hasStayed ? record.correct * xpForAnswer : 0;
  const energy = xp > 0 && random() < lottery.chance ? lottery.energy : 0;
  return database.transaction().execute(async (transaction) => {
    const battle = await transaction
      .updateTable("game_battles")
      .set({
        state: "over",
        has_won: hasWon,
        xp,
        energy,
        record: JSON.stringify(record),
        ended_at: new Date(now),
      })
      .where("ticket", "=", ticket)
      .where("state", "=", "playing")
      .returningAll()
      .executeTakeFirst();
    if (!battle) return undefined;
    const gems = Math.ceil((battle.gems * (battle.rounds - unplayedRounds)) / battle.rounds);
    await chargeGems(transaction, { ...paymentOf(battle, now), gems });
    const { isLevelUp } = await grant(transaction, {
      accountId: battle.account_id,
      xp,
      energy,
      date: battle.day,
      now,
    });
    await transaction
      .updateTable("game_battles")
      .set({ is_level_up: isLevelUp })
      .where("ticket", "=", ticket)
      .execute();
    return xp;
  });
}
