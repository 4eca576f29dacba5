import type { Migrations } from "../database/migrate";
import { type Database, withTables } from "../database/openDatabase";
import type { Settings } from "../settings/settings";
import type { Api } from "./Api";

/** What every feature works with. */
export interface Ground<Tables = object> {
  readonly database: Database<Tables>;
  readonly settings: Settings;
  /** Epoch milliseconds. */
  readonly now: () => number;
}

/**
 * Runs several queries on one connection: under load, waiting for a connection takes longer than a query.
 * This is no transaction, each query commits by itself. `work` must use the database that it receives, or it
 * waits for a second connection while it holds the first.
 */
export const inOneTurn = <Tables, Result>(
  ground: Ground<Tables>,
  work: (ground: Ground<Tables>) => Promise<Result>,
): Promise<Result> => ground.database.connection().execute((database) => work({ ...ground, database }));

/** Stops a feature's timers, threads and game rooms at shutdown. The database is still open. */
export type Stop = () => Promise<void> | void;

/** A feature of the server, with its tables, endpoints and background jobs. Each has a folder of its own. */
export interface Subject {
  readonly name: string;
  readonly migrations: Migrations;
  serve(api: Api, ground: Ground): Stop | undefined;
  /** Deletes data that is no longer needed. Runs at the start and then every hour. */
  tidy?(ground: Ground): Promise<unknown>;
  /** For what is due at a certain time of day. */
  eachMinute?(ground: Ground): Promise<unknown>;
}

/** `Tables` are all tables that the feature queries, including those of other features. */
export function subject<Tables>({
  serve,
  tidy,
  eachMinute,
  ...subject
}: Omit<Subject, "serve" | "tidy" | "eachMinute"> & {
  serve(api: Api, ground: Ground<Tables>): Stop | undefined;
  tidy?(ground: Ground<Tables>): Promise<unknown>;
  eachMinute?(ground: Ground<Tables>): Promise<unknown>;
}): Subject {
  const own = (ground: Ground) => ({ ...ground, database: withTables<Tables>(ground.database) });
  return {
    ...subject,
    serve: (api, ground) => serve(api, own(ground)),
    tidy: tidy && ((ground) => tidy(own(ground))),
    eachMinute: eachMinute && ((ground) => eachMinute(own(ground))),
  };
}
