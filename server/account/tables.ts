import type { ColumnType, Generated } from "kysely";
import type { Migrations } from "../database/migrate";
import type { AccountId, LoginId } from "../frame/Api";
import type { AttemptTables } from "../frame/attempts";

type Time = ColumnType<Date, Date | string, Date | string>;

export interface AccountTables extends AttemptTables {
  accounts: {
    id: Generated<AccountId>;
    username: string;
    nickname: string | null;
    password_hash: string;
    created_at: Generated<Date>;
    /** The name that the phone gave its request, for when it never got the answer. */
    registration_id: string | null;
  };
  /** From where somebody signed in of late. Who guesses elsewhere does not lock them out there. */
  known_networks: { account_id: AccountId; network: string; last_at: Time };
  /** One for each phone that is signed in. The refresh token itself is known to that phone only. */
  logins: {
    id: Generated<LoginId>;
    account_id: AccountId;
    token_hash: string;
    created_at: Generated<Date>;
    expires_at: Time;
  };
  /** Signs the access tokens. Here, so that it goes when the accounts go, and every process knows it. */
  token_secret: { secret: string };
  captchas: {
    key: string;
    /** Whose login asked for it. */
    username: string;
    /** Where the gap of a puzzle is; nothing for the demand that asked for puzzles. */
    tile_x: number | null;
    /** Once it is solved; good for one login. */
    ticket: string | null;
    expires_at: Time;
  };
}

export const accountMigrations: Migrations = {
  "1 accounts": [
    `CREATE TABLE accounts (
      id bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
      username text NOT NULL,
      nickname text,
      password_hash text NOT NULL,
      created_at timestamptz NOT NULL DEFAULT now()
    )`,
    // "Anna" and "anna" are the same person.
    "CREATE UNIQUE INDEX accounts_username ON accounts (lower(username))",
    `CREATE TABLE logins (
      id bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
      account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE,
      token_hash text NOT NULL UNIQUE,
      created_at timestamptz NOT NULL DEFAULT now(),
      expires_at timestamptz NOT NULL
    )`,
    "CREATE INDEX logins_account ON logins (account_id)",
    "CREATE TABLE token_secret (secret text NOT NULL)",
    "INSERT INTO token_secret VALUES (gen_random_uuid()::text || gen_random_uuid()::text)",
    "CREATE TABLE attempts (subject text PRIMARY KEY, count integer NOT NULL, last_at timestamptz NOT NULL)",
    `CREATE TABLE captchas (
      key text PRIMARY KEY,
      username text NOT NULL,
      tile_x integer,
      ticket text UNIQUE,
      expires_at timestamptz NOT NULL
    )`,
  ],
  // Names that nobody has are tried by the thousand, and leave the day after.
  "2 old attempts": ["CREATE INDEX attempts_age ON attempts (last_at)"],
  "3 known networks": [
    `CREATE TABLE known_networks (
      account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE,
      network text NOT NULL,
      last_at timestamptz NOT NULL,
      PRIMARY KEY (account_id, network)
    )`,
  ],
  "4 registrations": ["ALTER TABLE accounts ADD COLUMN registration_id text"],
  // Each attempt would leave something behind in it. Without one, they are counted in place.
  "5 attempts in place": ["DROP INDEX attempts_age"],
};
