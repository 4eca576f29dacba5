import type { Migrations } from "../database/migrate";
import { type Database, withTables } from "../database/openDatabase";
import type { Settings } from "../settings/settings";
import type { Api } from "./Api";

/** What every subject stands on. */
export interface Ground<Tables = object> {
  readonly database: Database<Tables>;
  readonly settings: Settings;
  /** Epoch milliseconds. */
  readonly now: () => number;
}

/**
 * Asks several things in one turn at the database: in a crowd, the wait for it takes longer than they do. Each counts by itself,
 * as without it. Whatever is done meanwhile asks the database that it is given here.
 */
export const inOneTurn = <Tables, Result>(
  ground: Ground<Tables>,
  work: (ground: Ground<Tables>) => Promise<Result>,
): Promise<Result> => ground.database.connection().execute((database) => work({ ...ground, database }));

/** Ends what a subject has started: timers, threads, rooms. The database still answers. */
export type Stop = () => Promise<void> | void;

/** One thing that the server is about, in a folder of its own. */
export interface Subject {
  readonly name: string;
  readonly migrations: Migrations;
  serve(api: Api, ground: Ground): Stop | undefined;
  /** Throws away what is of no use any more. Called every hour. */
  tidy?(ground: Ground): Promise<unknown>;
  /** What is due at a time of day. */
  eachMinute?(ground: Ground): Promise<unknown>;
}

/** `Tables` are those that the subject asks: its own, and maybe some of another one. */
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
