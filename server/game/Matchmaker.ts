import { randomUUID } from "node:crypto";
import type { Selectable } from "kysely";
import type { AiDifficulty } from "../../src/core/net/contract/game";
import { type GameMode, sharedModeRules } from "../../src/core/net/contract/gameModes";
import type { Text } from "../../src/core/text/Text";
import { serverLog } from "../core/serverLog";
import type { Database } from "../database/openDatabase";
import { countQuestions, drawQuestions } from "../market/questions";
import { type Battle, enterBattles, refundBattle, type Tables, takeTicket } from "./battles";
import type { Player, PlayerConnections } from "./PlayerConnections";
import type { Rooms } from "./Rooms";
import { aiNames, aiUid } from "./room/aiPlayers";
import type { FromApp } from "./room/GameRoom";
import { modeRules } from "./room/modeRules";
import { openRoom } from "./room/playRoom";
import type { GameTables } from "./tables";

type Searcher = Selectable<GameTables["game_waiting"]>;
type MatchRequest = Extract<FromApp, { action: "match_join" }>["data"];

interface Search {
  /** The last attempt: AI players take the seats that are still empty. */
  readonly isLast?: boolean;
  /** Against AI players only. */
  readonly isAlone?: boolean;
  /** The level of the AI players. */
  readonly level: AiDifficulty;
}

interface GameContext {
  readonly database: Database<Tables>;
  readonly now: () => number;
  readonly random: () => number;
  readonly rooms: Rooms;
  readonly connections: PlayerConnections;
}

const texts = {
  ended: {
    zh: "本局已失效，宝石已退回，请重新开始",
    en: "This match has expired and your gems were refunded. Please start again.",
  },
} satisfies Record<string, Text>;

/** Learners who have waited this much too long are ignored: their process has died. */
const marginMs = 5000;

/**
 * Matches learners who chose the same mode, deck and number of rounds. The waiting list is in the database,
 * so that learners of all processes are matched.
 */
export class Matchmaker {
  /** By ticket: the timers that end the wait for more players, for learners who are connected here. */
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();

  constructor(private readonly context: GameContext) {}

  async join(player: Player, { ticket, isAiMode, aiDifficulty: level }: MatchRequest) {
    const { database, now, connections } = this.context;
    const { accountId, place } = player;
    const battle = await takeTicket(database, { ticket, accountId }, now());
    // The deck may have been removed from the market after the payment.
    if (!battle || !(await countQuestions(database, battle.deck_id))) {
      return this.refuse(player, ticket);
    }
    if (battle.room_id) {
      // The match was found while the phone was disconnected.
      const data = { room_id: battle.room_id, is_ai_fallback: false, opponent: { name: "" } };
      connections.send(place, { action: "match_found", data }, battle.room_id);
      return;
    }
    const { aiJoinsAfterMs } = sharedModeRules[battle.mode as GameMode];
    const ai_fallback_after_ms = isAiMode ? 1000 : aiJoinsAfterMs;
    connections.send(place, { action: "match_enqueued", data: { ai_fallback_after_ms } });
    const waiting = await this.startSearch(battle, player, aiJoinsAfterMs);
    const matchAtLast = () => {
      this.timers.delete(ticket);
      return this.match(waiting, { isLast: true, isAlone: isAiMode, level }).catch((error) => {
        serverLog.error(`A match of account ${accountId} could not be started`, error);
        return this.refuse(player, ticket);
      });
    };
    if (isAiMode) return matchAtLast();
    clearTimeout(this.timers.get(ticket));
    this.timers.set(ticket, setTimeout(matchAtLast, aiJoinsAfterMs));
    await this.match(waiting, { level });
  }

  /** Refunds the gems, and then tells the learner that there will be no match. */
  private async refuse(player: Player, ticket: string) {
    const { database, now, connections } = this.context;
    await this.stopSearch(player, ticket);
    await refundBattle(database, { ticket, accountId: player.accountId }, now());
    connections.send(player.place, { action: "game.error", data: { msg: texts.ended[player.language] } });
  }

  /** Ends the search and refunds the gems. If a match was found already, its room refunds them. */
  async cancel(player: Player, ticket: string) {
    const { accountId } = player;
    if (await this.stopSearch(player, ticket))
      await refundBattle(this.context.database, { ticket, accountId }, this.context.now());
  }

  /**
   * Ends the search on this connection, without a refund: the learner may already search with the same ticket
   * on a new connection. Returns whether there was a search.
   */
  async stopSearch({ place }: Player, ticket: string): Promise<boolean> {
    const { numDeletedRows } = await this.context.database
      .deleteFrom("game_waiting")
      .where("ticket", "=", ticket)
      .where("process", "=", place.process)
      .where("connection", "=", place.connection)
      .executeTakeFirstOrThrow();
    if (numDeletedRows === 0n) return false;
    clearTimeout(this.timers.get(ticket));
    this.timers.delete(ticket);
    return true;
  }

  private async startSearch(
    battle: Battle,
    { accountId, language, place }: Player,
    aiJoinsAfterMs: number,
  ): Promise<Searcher> {
    const { database, now } = this.context;
    const { nickname, username } = await database
      .selectFrom("accounts")
      .select(["nickname", "username"])
      .where("id", "=", accountId)
      .executeTakeFirstOrThrow();
    const { ticket, mode, deck_id, rounds } = battle;
    const waiting = {
      ...{ ticket, mode, deck_id, rounds, language, ...place },
      account_id: accountId,
      name: nickname || username,
      since: new Date(now()),
      until: new Date(now() + aiJoinsAfterMs),
    };
    await database
      .insertInto("game_waiting")
      .values(waiting)
      .onConflict((conflict) => conflict.column("ticket").doUpdateSet(waiting))
      .execute();
    return waiting;
  }

  /**
   * Finds players for a match, and starts it in the database. Returns `undefined` if more players are needed,
   * or if the search has ended or moved to a new connection.
   */
  private async findGroup(searcher: Searcher, roomId: string, { isLast, isAlone }: Search) {
    const { database, now } = this.context;
    const { players } = modeRules[searcher.mode as GameMode];
    return database.transaction().execute(async (transaction) => {
      // All processes lock these rows in the same order. Otherwise they could deadlock.
      const waiting = await transaction
        .selectFrom("game_waiting as waiting")
        .innerJoin("game_battles as battle", "battle.ticket", "waiting.ticket")
        .selectAll("waiting")
        .where("waiting.mode", "=", searcher.mode)
        .where("waiting.deck_id", "=", searcher.deck_id)
        .where("waiting.rounds", "=", searcher.rounds)
        .where(({ eb, or }) =>
          or([eb("until", ">", new Date(now() - marginMs)), eb("waiting.ticket", "=", searcher.ticket)]),
        )
        // Skips learners whose gems are no longer reserved: if they cannot pay, the match fails for all.
        .where("battle.state", "=", "paid")
        .where("battle.expires_at", ">", new Date(now()))
        .$if(isAlone === true, (query) => query.where("waiting.ticket", "=", searcher.ticket))
        .orderBy("since")
        .orderBy("waiting.ticket")
        .forUpdate()
        .execute();
      const current = waiting.find(({ ticket }) => ticket === searcher.ticket);
      // After a reconnection, the search belongs to the new connection, maybe in another process.
      if (current?.process !== searcher.process || current.connection !== searcher.connection)
        return undefined;
      // A learner who searches on two phones must not play against themselves.
      const others = new Map(waiting.map((one) => [one.account_id, one]));
      others.delete(searcher.account_id);
      const group = [searcher, ...[...others.values()].slice(0, players.max - 1)];
      if (group.length < players.max && !isLast) return undefined;
      const { deck_id: deckId, rounds } = searcher;
      const questions = await drawQuestions(transaction, { deckId, count: rounds });
      // During the search, the deck was removed from the market or replaced by a shorter one.
      if (questions.length < rounds)
        throw new Error(`Deck ${deckId} has only ${questions.length} of ${rounds} questions`);
      const tickets = group.map(({ ticket }) => ticket);
      await transaction.deleteFrom("game_waiting").where("ticket", "in", tickets).execute();
      await enterBattles(transaction, { tickets, roomId }, now());
      return { group, questions };
    });
  }

  private async match(searcher: Searcher, search: Search) {
    const { now, random, rooms, connections } = this.context;
    const mode = searcher.mode as GameMode;
    const roomId = `${connections.process}.${randomUUID()}`;
    const match = await this.findGroup(searcher, roomId, search);
    if (!match) return;
    const { group, questions } = match;
    const people = group.map(({ account_id, name }) => ({ uid: account_id, name, ai: undefined }));
    const offset = Math.floor(random() * aiNames.length);
    const substitutes = Array.from(
      { length: Math.max(0, modeRules[mode].players.min - group.length) },
      (_, index) => {
        const nameIndex = (offset + index) % aiNames.length;
        return { uid: aiUid(nameIndex), name: aiNames[nameIndex]!, ai: search.level };
      },
    );
    const seats = [...people, ...substitutes];
    const room = openRoom(
      { id: roomId, mode, questions, players: seats, deckId: searcher.deck_id },
      { now: now(), random },
    );
    const guests = group.map(({ ticket, account_id, language, process, connection }) => {
      return [account_id, { ticket, language, place: { process, connection } }] as const;
    });
    rooms.add(room, new Map(guests));
    for (const [uid, { ticket, place }] of guests) {
      clearTimeout(this.timers.get(ticket));
      this.timers.delete(ticket);
      const opponent = seats.find((seat) => seat.uid !== uid)!;
      const data = {
        room_id: roomId,
        is_ai_fallback: opponent.ai !== undefined,
        opponent: { name: opponent.name },
      };
      connections.send(place, { action: "match_found", data }, roomId);
    }
  }

  async stop() {
    for (const timer of this.timers.values()) clearTimeout(timer);
    this.timers.clear();
    await this.context.database
      .deleteFrom("game_waiting")
      .where("process", "=", this.context.connections.process)
      .execute();
  }
}
