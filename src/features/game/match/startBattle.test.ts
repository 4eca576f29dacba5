import { beforeAll, expect, it } from "vitest";
import { openTestServer } from "../../../../server/openTestServer";
import { fetchModeConfigs, startBattle as startBattleEndpoint } from "../../../core/net/contract/game";
import { EnergyProfileNotifier } from "../../economy/EnergyProfileNotifier";
import { makeAccount, openTestPhone } from "../../economy/openTestPhone";
import { checkModeAvailable } from "./checkModeAvailable";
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

it("loads refunded gems before it reports that there are too few", async () => {
  const server = await openTestServer();
  await makeAccount(server, "anna");
  const { app, signIn } = openTestPhone(server);
  await signIn("anna");
  // The lobby keeps them loaded.
  app.sub(gameModeConfigsProvider, () => {});
  app.set(EnergyProfileNotifier, { ...app.get(EnergyProfileNotifier), dailyBaseGems: 0, totalGems: 0 });
  expect(await checkModeAvailable(app, "turn_duel")).toBe(true);
});
