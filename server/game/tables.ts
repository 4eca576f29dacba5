import type { ColumnType } from "kysely";
import type { Language } from "../../src/core/text/Text";
import type { AccountId, LoginId } from "../core/Api";
import type { Migrations } from "../database/migrate";

type Time = ColumnType<Date, Date | string, Date | string>;

export interface GameTables {
  /** Each ticket opens the WebSocket once. */
  game_tickets: {
    ticket: string;
    account_id: AccountId;
    login_id: LoginId | null;
    language: Language;
    expires_at: Time;
  };
  /** The matches that learners have paid for, and their results. */
  game_battles: {
    ticket: string;
    account_id: AccountId;
    request_id: string;
    deck_id: number;
    mode: string;
    rounds: number;
    gems: number;
    /** The date where the learner is. */
    day: string;
    state: "paid" | "playing" | "over" | "returned";
    /** When the gems of an unused ticket are released. */
    expires_at: Time;
    room_id: string | null;
    /** The following columns are set when the match is over. */
    has_won: boolean | null;
    xp: number | null;
    energy: number | null;
    is_level_up: boolean | null;
    /** A `GameRecord` in JSON. */
    record: string | null;
    ended_at: Time | null;
  };
  /** Learners who search for a match, and where they are connected. */
  game_waiting: {
    ticket: string;
    account_id: AccountId;
    mode: string;
    deck_id: number;
    rounds: number;
    name: string;
    language: Language;
    process: string;
    connection: number;
    since: Time;
    until: Time;
  };
}

const ofAccount = "account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE";

export const gameMigrations: Migrations = {
  "1 games": [
    `CREATE TABLE game_tickets (
      ticket text PRIMARY KEY, ${ofAccount}, language text NOT NULL, expires_at timestamptz NOT NULL
    )`,
    `CREATE TABLE game_battles (
      ticket text PRIMARY KEY, ${ofAccount}, request_id text NOT NULL,
      deck_id integer NOT NULL, mode text NOT NULL, rounds integer NOT NULL, gems integer NOT NULL,
      day text NOT NULL, state text NOT NULL, expires_at timestamptz NOT NULL, room_id text,
      has_won boolean, xp integer, energy integer, is_level_up boolean, record text, ended_at timestamptz,
      UNIQUE (account_id, request_id)
    )`,
    "CREATE INDEX game_battles_ended ON game_battles (account_id, ended_at)",
    `CREATE TABLE game_waiting (
      ticket text PRIMARY KEY REFERENCES game_battles ON DELETE CASCADE, ${ofAccount},
      mode text NOT NULL, deck_id integer NOT NULL, rounds integer NOT NULL, name text NOT NULL,
      process text NOT NULL, connection integer NOT NULL,
      since timestamptz NOT NULL, until timestamptz NOT NULL
    )`,
    "CREATE INDEX game_waiting_match ON game_waiting (mode, deck_id, rounds, since)",
  ],
  "2 matches that are played": [
    "CREATE INDEX game_battles_playing ON game_battles (room_id) WHERE state = 'playing'",
  ],
  "3 logins": ["ALTER TABLE game_tickets ADD COLUMN login_id bigint REFERENCES logins ON DELETE CASCADE"],
  "4 languages of searchers": ["ALTER TABLE game_waiting ADD COLUMN language text NOT NULL DEFAULT 'zh'"],
};
