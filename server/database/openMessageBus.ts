import { randomUUID } from "node:crypto";
import pg from "pg";
import { inMemory } from "./openDatabase";

/**
 * A message bus (pub/sub) between the processes that share a database, by PostgreSQL's LISTEN and NOTIFY.
 * Messages of up to 8,000 bytes arrive in order, or not at all.
 */
export interface MessageBus {
  /** The address of this process. */
  readonly address: string;
  /** Whether this is the only process: no other one can share an embedded database. */
  readonly isAlone: boolean;
  send(to: string, message: object): void;
  /** Whether another process with this address is running. True if the database is unreachable. */
  isRunning(address: string): Promise<boolean>;
  close(): Promise<void>;
}

const channelOf = (address: string) => `post_${address.replace(/\W/g, "")}`.slice(0, 60);
const retryMs = 1000;

/** Calls `onMessage` with each message to this process. With the embedded database, there are none. */
export function openMessageBus(
  databaseUrl: string | undefined,
  onMessage: (message: unknown) => void,
): MessageBus {
  const address = randomUUID().replaceAll("-", "").slice(0, 12);
  if (!databaseUrl || databaseUrl === inMemory) {
    return {
      address,
      isAlone: true,
      send: () => {},
      isRunning: async () => false,
      close: async () => {},
    };
  }
  let isClosed = false;
  let client: pg.Client | undefined;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let isFailureLogged = false;

  const connect = async () => {
    // All messages use this connection: from several, they would arrive out of order.
    const newClient = new pg.Client({ connectionString: databaseUrl, application_name: channelOf(address) });
    const reconnect = (error?: Error) => {
      if (isClosed || retryTimer) return;
      // Logged once, since it retries every second.
      if (error && !isFailureLogged) {
        console.error(
          "No messages from other processes until the database is reachable again:",
          error.message,
        );
        isFailureLogged = true;
      }
      client = undefined;
      retryTimer = setTimeout(() => {
        retryTimer = undefined;
        connect();
      }, retryMs);
    };
    newClient.on("error", reconnect);
    newClient.on("end", () => reconnect());
    newClient.on("notification", ({ payload = "" }) => {
      try {
        onMessage(JSON.parse(payload));
      } catch (error) {
        console.error("A message from another process could not be handled:", error);
      }
    });
    try {
      await newClient.connect();
      await newClient.query(`LISTEN ${channelOf(address)}`);
      client = newClient;
      if (isFailureLogged) console.log("Messages from other processes arrive again.");
      isFailureLogged = false;
    } catch (error) {
      reconnect(error as Error);
    }
  };
  connect();

  let lastQuery: Promise<unknown> = Promise.resolve();
  /** Runs the queries one after the other. Returns `undefined` if there is no connection. */
  const runQuery = (text: string, values: string[]) => {
    const result = lastQuery.then(() => client?.query(text, values));
    lastQuery = result.catch(() => {});
    return result;
  };

  return {
    address,
    isAlone: false,
    send(to, message) {
      if (isClosed) return;
      runQuery("SELECT pg_notify($1, $2)", [channelOf(to), JSON.stringify(message)]).catch((error) =>
        console.error("A message to another process was lost:", error.message),
      );
    },
    async isRunning(other) {
      const query = "SELECT 1 FROM pg_stat_activity WHERE application_name = $1";
      const found = await runQuery(query, [channelOf(other)]);
      return found === undefined || found.rows.length > 0;
    },
    async close() {
      isClosed = true;
      clearTimeout(retryTimer);
      await lastQuery;
      await client?.end();
    },
  };
}
