import { setTimeout as wait } from "node:timers/promises";
import { sql } from "kysely";
import { apiBase, apiCodes } from "../../src/core/net/contract/endpoint";
import { fetchServerStatus } from "../../src/core/net/contract/status";
import { subject } from "../frame/Subject";
import { leastSpace, spaceLeft } from "../frame/spaceLeft";

const patienceMs = 5000;

/** What the settings make of this server, for the app to know before anybody asks for it. */
export const status = subject({
  name: "status",
  migrations: {},
  serve(api, { settings, database }) {
    api.answer(fetchServerStatus, () => ({ has_ai: settings.aiService !== undefined }));

    // For programs that watch over the server: anything but a 200 means that somebody should look.
    const path = `${apiBase}/health`;
    api.turns.set(path, "first");
    api.http.get(path, async (context) => {
      const answer = sql`SELECT 1`.execute(database).then(
        () => true,
        () => false,
      );
      const trouble = !(await Promise.race([answer, wait(patienceMs, false, { ref: false })]))
        ? "The database does not answer"
        : (await spaceLeft(settings.dataFolder)) < leastSpace
          ? "The disk is nearly full, and learners can send no files"
          : "";
      return trouble
        ? context.json({ code: apiCodes.notReady, message: trouble, data: null }, 503)
        : context.json({ code: 0, message: "", data: null });
    });
  },
});
