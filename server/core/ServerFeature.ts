import type { Migrations } from "../database/migrate";
import { type Database, withTables } from "../database/openDatabase";
import type { Settings } from "../settings/settings";
import type { Api } from "./Api";

/** What every feature works with. */
export interface ServerContext<Tables = object> {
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
export const withConnection = <Tables, Result>(
  context: ServerContext<Tables>,
  work: (context: ServerContext<Tables>) => Promise<Result>,
): Promise<Result> => context.database.connection().execute((database) => work({ ...context, database }));

/** Stops a feature's timers, threads and game rooms at shutdown. The database is still open. */
export type Stop = () => Promise<void> | void;

/** A feature of the server, with its tables, endpoints and background jobs. Each has a folder of its own. */
export interface ServerFeature {
  readonly name: string;
  readonly migrations: Migrations;
  serve(api: Api, context: ServerContext): Stop | undefined;
  /** Deletes data that is no longer needed. Runs at the start and then every hour. */
  tidy?(context: ServerContext): Promise<unknown>;
  /** For what is due at a certain time of day. */
  eachMinute?(context: ServerContext): Promise<unknown>;
}

/** `Tables` are all tables that the feature queries, including those of other features. */
export function defineFeature<Tables>({
  serve,
  tidy,
  eachMinute,
  ...feature
}: Omit<ServerFeature, "serve" | "tidy" | "eachMinute"> & {
  serve(api: Api, context: ServerContext<Tables>): Stop | undefined;
  tidy?(context: ServerContext<Tables>): Promise<unknown>;
  eachMinute?(context: ServerContext<Tables>): Promise<unknown>;
}): ServerFeature {
  const withOwnTables = (context: ServerContext) => ({
    ...context,
    database: withTables<Tables>(context.database),
  });
  return {
    ...feature,
    serve: (api, context) => serve(api, withOwnTables(context)),
    tidy: tidy && ((context) => tidy(withOwnTables(context))),
    eachMinute: eachMinute && ((context) => eachMinute(withOwnTables(context))),
  };
}
