import { randomUUID } from "node:crypto";
import pg from "pg";
import { inMemory } from "./openDatabase";

/** Letters between the processes that share a database, up to some 8,000 bytes each. They arrive in order, or not at all. */
export interface Post {
  /** Of this process. */
  readonly address: string;
  /** No other process can share the database. */
  readonly isAlone: boolean;
  send(to: string, letter: object): void;
  /** Whether there is another process of this address. */
  isThere(address: string): Promise<boolean>;
  close(): Promise<void>;
}

const channelOf = (address: string) => `post_${address.replace(/\W/g, "")}`.slice(0, 60);
const pauseMs = 1000;

/** `hear` gets what others send to this process. With the embedded database there are no others. */
export function openPost(databaseUrl: string | undefined, hear: (letter: unknown) => void): Post {
  const address = randomUUID().replaceAll("-", "").slice(0, 12);
  if (!databaseUrl || databaseUrl === inMemory) {
    return {
      address,
      isAlone: true,
      send: () => {},
      isThere: async () => false,
      close: async () => {},
    };
  }
  let isClosed = false;
  let client: pg.Client | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let isKnownSilent = false;

  const connect = async () => {
    // One connection for all: the letters of several would overtake each other.
    const opening = new pg.Client({ connectionString: databaseUrl, application_name: channelOf(address) });
    const again = (error?: Error) => {
      if (isClosed || retry) return;
      // Once: it is tried again each second.
      if (error && !isKnownSilent) {
        console.error("No letters from other processes for now:", error.message);
        isKnownSilent = true;
      }
      client = undefined;
      retry = setTimeout(() => {
        retry = undefined;
        connect();
      }, pauseMs);
    };
    opening.on("error", again);
    opening.on("end", () => again());
    opening.on("notification", ({ payload = "" }) => {
      try {
        hear(JSON.parse(payload));
      } catch (error) {
        console.error("A letter from another process could not be read:", error);
      }
    });
    try {
      await opening.connect();
      await opening.query(`LISTEN ${channelOf(address)}`);
      client = opening;
      if (isKnownSilent) console.log("Letters from other processes arrive again.");
      isKnownSilent = false;
    } catch (error) {
      again(error as Error);
    }
  };
  connect();

  let last: Promise<unknown> = Promise.resolve();
  /** One after the other. Nothing where there is no connection. */
  const ask = (text: string, values: string[]) => {
    const asking = last.then(() => client?.query(text, values));
    last = asking.catch(() => {});
    return asking;
  };

  return {
    address,
    isAlone: false,
    send(to, letter) {
      if (isClosed) return;
      ask("SELECT pg_notify($1, $2)", [channelOf(to), JSON.stringify(letter)]).catch((error) =>
        console.error("A letter to another process was lost:", error.message),
      );
    },
    async isThere(other) {
      const query = "SELECT 1 FROM pg_stat_activity WHERE application_name = $1";
      const found = await ask(query, [channelOf(other)]);
      return found === undefined || found.rows.length > 0;
    },
    async close() {
      isClosed = true;
      clearTimeout(retry);
      await last;
      await client?.end();
    },
  };
}
