import { expect, it } from "vitest";
import { fetchModeConfigs, startBattle as startBattleEndpoint } from "../../../core/net/contract/game";
import { openTestGame } from "./openTestGame";
import { startBattle } from "./startBattle";

it("pays for nothing while the price is unknown", async () => {
  const { line, container } = openTestGame();
  const asked: string[] = [];
  for (const { path } of [fetchModeConfigs, startBattleEndpoint])
    line.answers[path] = () => {
      asked.push(path);
      throw new Error("not now");
    };
  expect(await startBattle(container, { mode: "roulette", deckId: 3 })).toBeUndefined();
  expect(new Set(asked)).toEqual(new Set([fetchModeConfigs.path]));
});
