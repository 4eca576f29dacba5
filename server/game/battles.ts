import { randomUUID } from "node:crypto";
import type { Selectable, Transaction } from "kysely";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { gameCodes } from "../../src/core/net/contract/game";
import { type GameMode, roundsWith } from "../../src/core/net/contract/gameModes";
import type { AccountTables } from "../account/tables";
import type { Database } from "../database/openDatabase";
import { bookGems, holdGems, releaseGems } from "../economy/gems";
import { grant } from "../economy/grant";
import { learnerDay } from "../economy/learnerDay";
import { type Account, openAccount } from "../economy/openAccount";
import type { EconomyTables } from "../economy/tables";
import type { AccountId } from "../frame/Api";
import { Refusal } from "../frame/Refusal";
import { countQuestions } from "../market/questions";
import type { MarketTables } from "../market/tables";
import type { SupportTables } from "../support/tables";
import type { GameRecord } from "./gameRecord";
import { modeRules } from "./room/modeRules";
import type { GameTables } from "./tables";

export type Tables = GameTables & EconomyTables & MarketTables & AccountTables & SupportTables;
export type Battle = Selectable<GameTables["game_battles"]>;

/** So long a ticket waits to be used. */
const unusedMs = 60_000;
/** Longer than any match. If the process ends in the middle of one, the gems come back by themselves. */
const longestMatchMs = 30 * 60_000;
const rememberedMs = 90 * 24 * 3600_000;
const mostRounds = 20;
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
const isClosed = () =>
  new Refusal(gameCodes.closed, {
    zh: "该对战模式暂时维护中，请选择其他模式",
    en: "This mode is down for maintenance. Please choose another one.",
  });

interface Wish {
  readonly accountId: AccountId;
  readonly deckId: number;
  readonly mode: GameMode;
  readonly rounds: number | undefined;
  readonly date: string | undefined;
  readonly requestId: string | undefined;
}

/** Sells a ticket for one match. How many rounds the deck has questions for is settled before. */
export async function startBattle(
  database: Database<Tables>,
  { accountId, deckId, mode, rounds: wanted, date, requestId = randomUUID() }: Wish,
  now: number,
): Promise<{ battle: Pick<Battle, "ticket" | "rounds">; account: Account }> {
  const rules = modeRules[mode];
  if (!rules.isOpen) throw isClosed();
  const questions = await countQuestions(database, deckId);
  if (questions === undefined) throw noDeck();
  const rounds = roundsWith(questions, { mode, wanted: Math.min(wanted || rules.rounds, mostRounds) });
  if (rounds < 2) throw noQuestions();

  const day = learnerDay(date, now);
  return database.transaction().execute(async (changing) => {
    const account = () => openAccount(changing, { accountId, date, now });
    const before = await changing
      .selectFrom("game_battles")
      .select(["ticket", "rounds"])
      .where("account_id", "=", accountId)
      .where("request_id", "=", requestId)
      .executeTakeFirst();
    if (before) return { battle: before, account: await account() };
    await returnUnused(changing, accountId, now);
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
    await changing.insertInto("game_battles").values(battle).execute();
    await holdGems(changing, paymentOf(battle, now), unusedMs);
    return { battle, account: await account() };
  });
}

type Paid = Pick<Battle, "ticket" | "account_id" | "gems" | "day">;

const paymentOf = ({ ticket, account_id, gems, day }: Paid, now: number) => ({
  accountId: account_id,
  requestId: `game ${ticket}`,
  gems,
  date: day,
  now,
});

/** A ticket whose answer never arrived: whoever tries again pays once. Matches of long ago are forgotten on the way. */
async function returnUnused(changing: Transaction<Tables>, accountId: AccountId, now: number) {
  await changing
    .deleteFrom("game_battles")
    .where("account_id", "=", accountId)
    .where("expires_at", "<", new Date(now - rememberedMs))
    .execute();
  const unused = await changing
    .updateTable("game_battles")
    .set({ state: "returned" })
    .where("account_id", "=", accountId)
    .where("state", "=", "paid")
    .where("ticket", "not in", changing.selectFrom("game_waiting").select("ticket"))
    .returningAll()
    .execute();
  for (const battle of unused) await releaseGems(changing, paymentOf(battle, now));
}

/** The ticket for whoever wants to use it, good for half a minute at least; nothing where it is none of theirs, or has ended. */
export async function takeTicket(
  database: Database<Tables>,
  { ticket, accountId }: { ticket: string; accountId: AccountId },
  now: number,
): Promise<Battle | undefined> {
  return database.transaction().execute(async (changing) => {
    const battle = await changing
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
    await changing
      .updateTable("game_battles")
      .set({ expires_at: new Date(now + unusedMs) })
      .where("ticket", "=", ticket)
      .execute();
    await holdGems(changing, paymentOf(battle, now), unusedMs);
    return battle;
  });
}

/** The match begins: the gems stay aside until it is over. Nobody is entered whose gems are not held. */
export async function enterBattles(
  changing: Transaction<Tables>,
  { tickets, roomId }: { tickets: readonly string[]; roomId: string },
  now: number,
) {
  const battles = await changing
    .updateTable("game_battles")
    .set({ state: "playing", room_id: roomId })
    .where("ticket", "in", tickets)
    .where("state", "=", "paid")
    .returningAll()
    .execute();
  for (const battle of battles) await holdGems(changing, paymentOf(battle, now), longestMatchMs);
}

/** A ticket that found no match, or the match in a room that came to nothing. Neither says anything about the other. */
export type Unplayed =
  | { readonly accountId: AccountId; readonly ticket: string }
  | { readonly accountId: AccountId; readonly roomId: string };

/** Gives the gems back, once only, whoever says so. */
export async function returnBattle(database: Database<Tables>, unplayed: Unplayed, now: number) {
  await database.transaction().execute(async (changing) => {
    const ofAccount = changing
      .updateTable("game_battles")
      .set({ state: "returned" })
      .where("account_id", "=", unplayed.accountId);
    const battle = await ("ticket" in unplayed
      ? ofAccount.where("ticket", "=", unplayed.ticket).where("state", "=", "paid")
      : ofAccount.where("room_id", "=", unplayed.roomId).where("state", "=", "playing")
    )
      .returningAll()
      .executeTakeFirst();
    if (battle) await releaseGems(changing, paymentOf(battle, now));
  });
}

export interface Result {
  readonly ticket: string;
  readonly hasWon: boolean;
  /** Who has given up earns nothing. */
  readonly hasStayed: boolean;
  /** Rounds whose gems come back. */
  readonly unplayed: number;
  readonly record: GameRecord;
}

/** Takes the gems, and pays what was earned. Gives the experience; nothing where the match was over already. */
export async function endBattle(
  database: Database<Tables>,
  { ticket, hasWon, hasStayed, unplayed, record }: Result,
  { now, random }: { now: number; random: () => number },
): Promise<number | undefined> {
  const xp = hasStayed ? record.correct * xpForAnswer : 0;
  const energy = xp > 0 && random() < lottery.chance ? lottery.energy : 0;
  return database.transaction().execute(async (changing) => {
    const battle = await changing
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
    const gems = Math.ceil((battle.gems * (battle.rounds - unplayed)) / battle.rounds);
    await bookGems(changing, { ...paymentOf(battle, now), gems });
    const { isLevelUp } = await grant(changing, {
      accountId: battle.account_id,
      xp,
      energy,
      date: battle.day,
      now,
    });
    await changing
      .updateTable("game_battles")
      .set({ is_level_up: isLevelUp })
      .where("ticket", "=", ticket)
      .execute();
    return xp;
  });
}
