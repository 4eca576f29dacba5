/*
 * Runs the import atoms in a container whose database is a stub, so a test decides when a job
 * ends. The stub ignores the abort signal, which lets a result arrive after a reset, as it can
 * when a job ends just before its cancellation. Such a late result must not get lost: a finished
 * import is shown, and an analysed package is released. The last cases cover the login that comes
 * before a `.vpack` file is read.
 */
import { expect, it } from "vitest";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import type { ApiClient } from "../../core/net/ApiClient";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { createContainer } from "../../core/state/createContainer";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { importFlow, leaveImport, preCheck, resetImport, startImport } from "./importFlow";
import { analysePackage, importPackage, releasePackage } from "./read/packageImport";

const analysis = { packageId: "a", deckNames: [], cardCount: 2, tagCount: 0, duplicateCount: 0 };
const summary = { cardCount: 2, duplicateCount: 0, missingMedia: [] };

/** An app whose database jobs end when the test calls `endJob`. */
function openApp() {
  const startedJobs: { name: string; end: (output: object) => void }[] = [];
  const runJob = ({ name }: { name: string }) => new Promise((end) => startedJobs.push({ name, end }));
  const app = createContainer([appDatabaseProvider.provide({ runJob } as unknown as AppDatabase)]);
  // Ends the newest job only. A job that has ended stays in the list, so `jobs` can check the
  // order.
  const endJob = (output: object) => startedJobs.at(-1)?.end(output);
  return { app, endJob, jobs: () => startedJobs.map(({ name }) => name) };
}

const file = new File([], "Spanish.apkg");

it("imports once for a double tap, and reports an import that ended before its cancellation", async () => {
  const { app, endJob, jobs } = openApp();
  const checking = app.set(preCheck, file);
  endJob(analysis);
  await checking;
  const importing = app.set(startImport);
  // The step is already "importing", so this call returns at once without a second job.
  await app.set(startImport);
  expect(jobs()).toEqual([analysePackage.name, importPackage.name]);

  app.set(resetImport);
  expect(app.get(importFlow).step).toBe("select");
  endJob(summary);
  await importing;
  // The analysis has no deck names, so the file name without its extension takes their place.
  expect(app.get(importFlow)).toMatchObject({ step: "completed", deckNames: ["Spanish"], summary });
  app.set(leaveImport);
  expect(app.get(importFlow).step).toBe("select");
});

it("releases a package whose analysis ended before it could be cancelled", async () => {
  const { app, endJob, jobs } = openApp();
  const checking = app.set(preCheck, file);
  app.set(resetImport);
  endJob(analysis);
  await checking;
  expect(app.get(importFlow).step).toBe("select");
  expect(jobs()).toEqual([analysePackage.name, releasePackage.name]);
});

it.each([
  ["signs in", true, "analysing"],
  ["does not sign in", undefined, "select"],
])("opens a market package for a guest who %s", async (_, hasLoggedIn, step) => {
  const { app } = openApp();
  apiClientProvider.provide({ tokensLoaded: Promise.resolve() } as unknown as ApiClient)(app);
  navigatorProvider.provide({ push: async () => hasLoggedIn } as unknown as Navigator)(app);
  // Not awaited, because after a login the analysis job never ends here. The upper-case extension
  // must count as `.vpack` too.
  void app.set(preCheck, new File([], "Spanish.VPACK"));
  // A timer fires after the pending promise callbacks, so the login has been decided by then.
  await new Promise((resolve) => setTimeout(resolve));
  expect(app.get(importFlow).step).toBe(step);
});
