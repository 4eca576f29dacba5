import { expect, it } from "vitest";
import { withTables } from "../database/openDatabase";
import { openTestServer } from "../openTestServer";
import { runAsCaller } from "../queue/currentCaller";
import { type AttemptTables, exceedsRateLimit } from "./rateLimit";

it("limits each account, and all accounts of a network together, per hour", async () => {
  const server = await openTestServer();
  const database = withTables<AttemptTables>(server.database);
  const limit = { caller: 2, network: 4 };
  const isRefused = (caller: number, network = "a stranger's") =>
    runAsCaller({ caller, network }, () =>
      exceedsRateLimit("tries", { database, now: server.clock.now(), limit }),
    );
  const results: boolean[] = [];
  for (const accountId of [1, 1, 1, 2, 2, 3]) results.push(await isRefused(accountId));
  expect(results).toEqual([false, false, true, false, false, true]);
  expect(await isRefused(3, "a school's")).toBe(false);
  server.clock.set(server.clock.now() + 3600_000);
  expect(await isRefused(1)).toBe(false);
});
