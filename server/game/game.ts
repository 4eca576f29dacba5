import { levelOfXp } from "../../src/core/net/contract/economyLevels";
import * as contract from "../../src/core/net/contract/game";
import { gameModes, sharedModeRules } from "../../src/core/net/contract/gameModes";
import { gameTimes } from "../../src/core/net/contract/gameTimes";
import { Refusal, tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import { defineFeature } from "../core/ServerFeature";
import { learnerDay } from "../economy/learnerDay";
import { lockBalance } from "../economy/lockBalance";
import { poolsToJson } from "../economy/poolsToJson";
import { countQuestions } from "../market/questions";
import { startBattle, type Tables } from "./battles";
import { type GameRecord, reportOf } from "./gameRecord";
import { Matchmaker } from "./Matchmaker";
import { PlayerConnections } from "./PlayerConnections";
import { Rooms } from "./Rooms";
import { readStats } from "./readStats";
import { modeRules } from "./room/modeRules";
import { serveGameChannel } from "./serveGameChannel";
import { gameMigrations } from "./tables";
import { watchProcesses } from "./watchProcesses";

/** Rate limit. Each match is a row in the database for 90 days, even if it is never played. */
const maxBattlesAnHour = { caller: 300, network: 20_000 };

const notPlayed = () =>
  new Refusal(contract.gameCodes.notPlayed, {
    zh: "本局没有完赛记录，经验未发放",
    en: "This match wasn't finished, so no XP was earned.",
  });

/** Quiz matches with the market's decks, between learners or against AI players. */
export const game = defineFeature<Tables & AttemptTables>({
  name: "game",
  migrations: gameMigrations,
  serve(api, { database, now, settings }) {
    const random = Math.random;
    const rooms = new Rooms({ database, now, random });
    const connections = new PlayerConnections(settings.databaseUrl, rooms);
    rooms.connections = connections;
    const matchmaker = new Matchmaker({ database, now, random, rooms, connections });
    let stopWatching = () => {};
    api.onReady.push(() => {
      stopWatching = watchProcesses(database, connections, now);
    });

    api.handle(contract.fetchModeConfigs, (_request, { language }) => ({
      list: gameModes.map((mode, index) => {
        const { isOpen, price, rounds } = modeRules[mode];
        return {
          id: index + 1,
          mode_code: mode,
          mode_name: sharedModeRules[mode].name[language],
          cost_amount: price,
          status: isOpen ? 1 : 0,
          remark: "",
          default_total_rounds: rounds,
          default_answer_sec: gameTimes.answer,
          default_bet_sec: gameTimes.bet,
        };
      }),
    }));

    api.handle(contract.prewarmQuiz, async ({ deck_id }) => {
      await countQuestions(database, deck_id);
    });

    api.handle(contract.startBattle, async (request, { accountId }) => {
      const { deck_id: deckId, mode, target_rounds: rounds, date, request_id: requestId } = request;
      const battleRequest = { accountId, deckId, mode, rounds, date, requestId };
      if (await exceedsRateLimit("matches", { database, now: now(), limit: maxBattlesAnHour }))
        throw tooManyRequests({
          zh: "对局太频繁，请稍后再试",
          en: "Too many matches. Please try again later.",
        });
      const { battle, balance } = await startBattle(database, battleRequest, now());
      return {
        battle_ticket: battle.ticket,
        total_rounds: battle.rounds,
        ...poolsToJson(balance),
      };
    });

    api.handle(contract.finishBattle, ({ battle_ticket, date }, { accountId }) =>
      database.transaction().execute(async (transaction) => {
        const battle = await transaction
          .selectFrom("game_battles")
          .select(["xp", "energy", "is_level_up"])
          .where("ticket", "=", battle_ticket)
          .where("account_id", "=", accountId)
          .where("state", "=", "over")
          .executeTakeFirst();
        if (!battle) throw notPlayed();
        const balance = await lockBalance(transaction, { accountId, date, now: now() });
        return {
          gained_xp: battle.xp,
          user_level: levelOfXp(balance.userXp).level,
          reward_energy: battle.energy,
          ...poolsToJson(balance),
          lottery_hit: (battle.energy ?? 0) > 0,
          is_level_up: battle.is_level_up,
        };
      }),
    );

    api.handle(contract.fetchGameStats, ({ date }, { accountId }) =>
      readStats(database, { accountId, day: learnerDay(date, now()), now: now() }),
    );

    api.handle(contract.fetchGameAnalysis, async ({ room_id }, { accountId, language }) => {
      const battle = await database
        .selectFrom("game_battles")
        .select("record")
        .where("account_id", "=", accountId)
        .where("room_id", "=", room_id)
        .executeTakeFirst();
      return battle?.record ? reportOf(JSON.parse(battle.record) as GameRecord, language) : null;
    });

    serveGameChannel(api, { database, now, connections, matchmaker });

    return async () => {
      stopWatching();
      await matchmaker.stop();
      await rooms.stop();
      await connections.close();
    };
  },
});
