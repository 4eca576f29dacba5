import { randomUUID } from "node:crypto";
import { fetchSocketTicket, gameChannel } from "../../src/core/net/contract/game";
import type { Api } from "../core/Api";
import { tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import { serverLog } from "../core/serverLog";
import type { Database } from "../database/openDatabase";
import type { Matchmaker } from "./Matchmaker";
import type { PlayerConnections } from "./PlayerConnections";
import type { GameTables } from "./tables";

const ticketValidMs = 60_000;
const ticketsAnHour = { caller: 600 };

interface GameContext {
  readonly database: Database<GameTables & AttemptTables>;
  readonly now: () => number;
  readonly connections: PlayerConnections;
  readonly matchmaker: Matchmaker;
}

/** Serves the WebSocket on which learners search for matches and play them. */
export function serveGameChannel(api: Api, { database, now, connections, matchmaker }: GameContext) {
  api.handle(fetchSocketTicket, (_request, { accountId, loginId, language }) =>
    // One connection for all queries: under load, waiting for a connection takes longer than a query.
    database.connection().execute(async (database) => {
      if (await exceedsRateLimit("tickets for games", { database, now: now(), limit: ticketsAnHour }))
        throw tooManyRequests({
          zh: "连接太频繁，请稍后再试",
          en: "Too many connections. Please try again later.",
        });
      await database.deleteFrom("game_tickets").where("expires_at", "<", new Date(now())).execute();
      const ticket = randomUUID();
      const expires_at = new Date(now() + ticketValidMs);
      await database
        .insertInto("game_tickets")
        .values({ ticket, account_id: accountId, login_id: loginId, language, expires_at })
        .execute();
      return { ticket };
    }),
  );

  api.channels.handle(gameChannel, {
    async admit({ ticket }) {
      const socketTicket = await database
        .deleteFrom("game_tickets")
        .where("ticket", "=", ticket)
        .returning(["account_id", "login_id", "language", "expires_at"])
        .executeTakeFirst();
      if (!socketTicket?.login_id || socketTicket.expires_at.getTime() <= now()) return undefined;
      return {
        accountId: socketTicket.account_id,
        loginId: socketTicket.login_id,
        language: socketTicket.language,
      };
    },
    open(connection, login) {
      const player = connections.add(connection, login);
      /** The ticket of the current search. */
      let searchTicket: string | undefined;
      // One message after another. Otherwise a cancellation could overtake the search that it cancels.
      let queue = Promise.resolve();
      const enqueue = (work: () => Promise<unknown>) => {
        queue = queue.then(work).then(
          () => {},
          (error) =>
            serverLog.error(`A game message of account ${login.accountId} could not be handled`, error),
        );
      };
      return {
        onMessage(message) {
          if (message.action === "match_join") {
            const previousTicket = searchTicket;
            if (message.data.ticket === previousTicket) return;
            searchTicket = message.data.ticket;
            if (previousTicket) enqueue(() => matchmaker.cancel(player, previousTicket));
            enqueue(() => matchmaker.join(player, message.data));
          } else if (message.action === "match_cancel") {
            const cancelledTicket = searchTicket;
            searchTicket = undefined;
            if (cancelledTicket) enqueue(() => matchmaker.cancel(player, cancelledTicket));
          } else enqueue(() => connections.receive(player, message.data.roomId, message));
        },
        onClose({ hasLeft }) {
          const lastTicket = searchTicket;
          if (lastTicket)
            enqueue(() =>
              hasLeft ? matchmaker.cancel(player, lastTicket) : matchmaker.stopSearch(player, lastTicket),
            );
          enqueue(async () => connections.remove(player, hasLeft));
        },
      };
    },
  });
}
