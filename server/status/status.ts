import { setTimeout as wait } from "node:timers/promises";
import { sql } from "kysely";
import { apiBase, apiCodes } from "../../src/core/net/contract/endpoint";
import { fetchServerStatus } from "../../src/core/net/contract/status";
import { freeDiskSpace, minDiskSpace } from "../core/freeDiskSpace";
import { defineFeature } from "../core/ServerFeature";

/** Health check for monitoring. Any status other than 200 needs attention. */
export const healthPath = `${apiBase}/health`;

const timeoutMs = 5000;

/** Tells the app which features this server has, and serves the health check. */
export const status = defineFeature({
  name: "status",
  migrations: {},
  serve(api, { settings, database }) {
    api.handle(fetchServerStatus, () => ({ has_ai: settings.aiService !== undefined }));

    async function findProblem(): Promise<string | undefined> {
      const response = sql`SELECT 1`.execute(database).then(
        () => true,
        () => false,
      );
      const isReachable = await Promise.race([response, wait(timeoutMs, false, { ref: false })]);
      if (!isReachable) return "The database does not respond";
      const isDiskFull = (await freeDiskSpace(settings.dataFolder)) < minDiskSpace;
      return isDiskFull ? "The disk is nearly full, so uploads are refused" : undefined;
    }

    api.priorities.set(healthPath, "high");
    api.http.get(healthPath, async (context) => {
      const problem = await findProblem();
      return problem
        ? context.json({ code: apiCodes.notReady, message: problem, data: null }, 503)
        : context.json({ code: 0, message: "", data: null });
    });
  },
});
