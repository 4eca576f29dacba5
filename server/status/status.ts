import { setTimeout as wait } from "node:timers/promises";
import { sql } from "kysely";
import { apiBase, apiCodes } from "../../src/core/net/contract/endpoint";
import { fetchServerStatus } from "../../src/core/net/contract/status";
import { subject } from "../frame/Subject";

const patienceMs = 5000;

/** What the settings make of this server, for the app to know before anybody asks for it. */
export const status = subject({
  name: "status",
  migrations: {},
  serve(api, { settings, database }) {
    api.answer(fetchServerStatus, () => ({ has_ai: settings.aiService !== undefined }));

    // For programs that watch over the server: anything but a 200 means that somebody should look.
    api.http.get(`${apiBase}/health`, async (context) => {
      const answer = sql`SELECT 1`.execute(database).then(() => true);
      const isWell = await Promise.race([answer, wait(patienceMs, false, { ref: false })]);
      return context.json(
        { code: isWell ? 0 : apiCodes.notReady, message: "", data: null },
        isWell ? 200 : 503,
      );
    });
  },
});
