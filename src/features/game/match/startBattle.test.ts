import { beforeAll, expect, it } from "vitest";
import { withTables } from "../../../../server/database/openDatabase";
import { addFirstDecks } from "../../../../server/market/firstDecks/addFirstDecks";
import type { MarketTables } from "../../../../server/market/tables";
import { openTestServer } from "../../../../server/openTestServer";
import { fetchModeConfigs, startBattle as startBattleEndpoint } from "../../../core/net/contract/game";
import { EnergyProfileNotifier } from "../../economy/EnergyProfileNotifier";
import { makeAccount, openTestPhone } from "../../economy/openTestPhone";
import { gameModeConfigsProvider } from "./gameModeConfigs";
import { openTestGame } from "./openTestGame";
import { startBattle } from "./startBattle";

// The first test server takes long, because it opens the database.
beforeAll(async () => void (await openTestServer()), 120_000);

it("does not pay while the price is unknown", async () => {
  const { server, container } = openTestGame();
  const requestedPaths: string[] = [];
  for (const { path } of [fetchModeConfigs, startBattleEndpoint])
    server.responses[path] = () => {
      requestedPaths.push(path);
      throw new Error("not now");
    };
  expect(await startBattle(container, { mode: "roulette", deckId: 3 })).toBeUndefined();
  expect(new Set(requestedPaths)).toEqual(new Set([fetchModeConfigs.path]));
});

it("pays with gems that the phone does not know about, or that an unused ticket has reserved", async () => {
  const server = await openTestServer();
  await addFirstDecks(withTables<MarketTables>(server.database), server.clock.now());
  const deck = await withTables<MarketTables>(server.database)
    .selectFrom("market_decks")
    .select("id")
    .where("name", "like", "%learn well%")
    .executeTakeFirstOrThrow();
  await makeAccount(server, "anna");
  const { app, figures, signIn } = openTestPhone(server);
  await signIn("anna");
  // The lobby keeps them loaded.
  app.sub(gameModeConfigsProvider, () => {});
  app.set(EnergyProfileNotifier, { ...app.get(EnergyProfileNotifier), dailyBaseGems: 0, totalGems: 0 });
  for (const _closedDuringSearch of [1, 2]) {
    expect(await startBattle(app, { mode: "turn_duel", deckId: deck.id })).toMatchObject({ targetRounds: 6 });
    expect(figures().totalGems).toBe(4);
  }
});
