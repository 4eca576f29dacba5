import { randomUUID } from "node:crypto";
import { fetchSocketTicket, gameChannel } from "../../src/core/net/contract/game";
import type { Database } from "../database/openDatabase";
import type { Api } from "../frame/Api";
import { type AttemptTables, isTooOften } from "../frame/attempts";
import { tooMany } from "../frame/Refusal";
import { serverLog } from "../frame/serverLog";
import type { Lines } from "./Lines";
import type { Matchmaker } from "./Matchmaker";
import type { GameTables } from "./tables";

const ticketHoldsMs = 60_000;
const ticketsAnHour = { caller: 600 };

interface GameGround {
  readonly database: Database<GameTables & AttemptTables>;
  readonly now: () => number;
  readonly lines: Lines;
  readonly matchmaker: Matchmaker;
}

/** The conversation with somebody who looks for a match, or plays one. */
export function serveGameChannel(api: Api, { database, now, lines, matchmaker }: GameGround) {
  api.answer(fetchSocketTicket, (_request, { accountId, loginId, language }) =>
    // All in one turn: in a crowd, the wait for each takes longer than they do.
    database.connection().execute(async (database) => {
      if (await isTooOften("tickets for games", { database, now: now(), most: ticketsAnHour }))
        throw tooMany({ zh: "连接太频繁，请稍后再试", en: "Too many connections. Please try again later." });
      await database.deleteFrom("game_tickets").where("expires_at", "<", new Date(now())).execute();
      const ticket = randomUUID();
      const expires_at = new Date(now() + ticketHoldsMs);
      await database
        .insertInto("game_tickets")
        .values({ ticket, account_id: accountId, login_id: loginId, language, expires_at })
        .execute();
      return { ticket };
    }),
  );

  api.channels.answer(gameChannel, {
    async admit({ ticket }) {
      const used = await database
        .deleteFrom("game_tickets")
        .where("ticket", "=", ticket)
        .returning(["account_id", "login_id", "language", "expires_at"])
        .executeTakeFirst();
      if (!used?.login_id || used.expires_at.getTime() <= now()) return undefined;
      return { accountId: used.account_id, loginId: used.login_id, language: used.language };
    },
    open(line, who) {
      const player = lines.add(line, who);
      /** What the learner waits with, while they look for an opponent. */
      let ticket: string | undefined;
      // Whoever cancels while they are still being entered has cancelled.
      let last = Promise.resolve();
      const inTurn = (work: () => Promise<unknown>) => {
        last = last.then(work).then(
          () => {},
          (error) => serverLog.error("A match could not be found", error),
        );
      };
      return {
        hear(message) {
          if (message.action === "match_join") {
            const before = ticket;
            if (message.data.ticket === before) return;
            ticket = message.data.ticket;
            if (before) inTurn(() => matchmaker.cancel(player, before));
            inTurn(() => matchmaker.join(player, message.data));
          } else if (message.action === "match_cancel") {
            const cancelled = ticket;
            ticket = undefined;
            if (cancelled) inTurn(() => matchmaker.cancel(player, cancelled));
          } else inTurn(() => lines.hear(player, message.data.roomId, message));
        },
        ended({ hasLeft }) {
          const waiting = ticket;
          if (waiting)
            inTurn(() => (hasLeft ? matchmaker.cancel(player, waiting) : matchmaker.leave(player, waiting)));
          inTurn(async () => lines.remove(player, hasLeft));
        },
      };
    },
  });
}
