import { levelOfXp } from "../../src/core/net/contract/economyLevels";
import * as contract from "../../src/core/net/contract/game";
import { gameModes, sharedModeRules } from "../../src/core/net/contract/gameModes";
import { gameTimes } from "../../src/core/net/contract/gameTimes";
import { Refusal, tooMany } from "../core/Refusal";
import { type AttemptTables, isTooOften } from "../core/rateLimit";
import { subject } from "../core/ServerFeature";
import { learnerDay } from "../economy/learnerDay";
import { openAccount } from "../economy/lockBalance";
import { poolsOf } from "../economy/poolsToJson";
import { countQuestions } from "../market/questions";
import { startBattle, type Tables } from "./battles";
import { type GameRecord, reportOf } from "./gameRecord";
import { Matchmaker } from "./Matchmaker";
import { Lines } from "./PlayerConnections";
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
export const game = subject<Tables & AttemptTables>({
  name: "game",
  migrations: gameMigrations,
  serve(api, { database, now, settings }) {
    const random = Math.random;
    const rooms = new Rooms({ database, now, random });
    const lines = new Lines(settings.databaseUrl, rooms);
    rooms.lines = lines;
    const matchmaker = new Matchmaker({ database, now, random, rooms, lines });
    let stopWatching = () => {};
    api.begins.push(() => {
      stopWatching = watchProcesses(database, lines, now);
    });

    api.answer(contract.fetchModeConfigs, (_request, { language }) => ({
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

    api.answer(contract.prewarmQuiz, async ({ deck_id }) => {
      await countQuestions(database, deck_id);
    });

    api.answer(contract.startBattle, async (request, { accountId }) => {
      const { deck_id: deckId, mode, target_rounds: rounds, date, request_id: requestId } = request;
      const wish = { accountId, deckId, mode, rounds, date, requestId };
      if (await isTooOften("matches", { database, now: now(), most: maxBattlesAnHour }))
        throw tooMany({ zh: "对局太频繁，请稍后再试", en: "Too many matches. Please try again later." });
      const { battle, account } = await startBattle(database, wish, now());
      return {
        battle_ticket: battle.ticket,
        total_rounds: battle.rounds,
        ...poolsOf(account),
      };
    });

    api.answer(contract.finishBattle, ({ battle_ticket, date }, { accountId }) =>
      database.transaction().execute(async (transaction) => {
        const battle = await transaction
          .selectFrom("game_battles")
          .select(["xp", "energy", "is_level_up"])
          .where("ticket", "=", battle_ticket)
          .where("account_id", "=", accountId)
          .where("state", "=", "over")
          .executeTakeFirst();
        if (!battle) throw notPlayed();
        const account = await openAccount(transaction, { accountId, date, now: now() });
        return {
          gained_xp: battle.xp,
          user_level: levelOfXp(account.userXp).level,
          reward_energy: battle.energy,
          ...poolsOf(account),
          lottery_hit: (battle.energy ?? 0) > 0,
          is_level_up: battle.is_level_up,
        };
      }),
    );

    api.answer(contract.fetchGameStats, ({ date }, { accountId }) =>
      readStats(database, { accountId, day: learnerDay(date, now()), now: now() }),
    );

    api.answer(contract.fetchGameAnalysis, async ({ room_id }, { accountId, language }) => {
      const battle = await database
        .selectFrom("game_battles")
        .select("record")
        .where("account_id", "=", accountId)
        .where("room_id", "=", room_id)
        .executeTakeFirst();
      return battle?.record ? reportOf(JSON.parse(battle.record) as GameRecord, language) : null;
    });

    serveGameChannel(api, { database, now, lines, matchmaker });

    return async () => {
      stopWatching();
      await matchmaker.stop();
      await rooms.stop();
      await lines.close();
    };
  },
});
