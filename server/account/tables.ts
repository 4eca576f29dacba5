import type { ColumnType, Generated } from "kysely";
import type { AccountId, LoginId } from "../core/Api";
import type { AttemptTables } from "../core/rateLimit";
import type { Migrations } from "../database/migrate";

type Time = ColumnType<Date, Date | string, Date | string>;

export interface AccountTables extends AttemptTables {
  accounts: {
    id: Generated<AccountId>;
    username: string;
    nickname: string | null;
    password_hash: string;
    created_at: Generated<Date>;
    /** Idempotency key of the registration, for a retry after a lost response. */
    registration_id: string | null;
  };
  /** Networks that an account has signed in from. Failed logins from elsewhere cannot lock it out there. */
  known_networks: { account_id: AccountId; network: string; last_at: Time };
  /** One row for each phone that is signed in. Only the phone has the refresh token itself. */
  logins: {
    id: Generated<LoginId>;
    account_id: AccountId;
    token_hash: string;
    created_at: Generated<Date>;
    expires_at: Time;
  };
  /** Signs the access tokens. All processes share it here, and it is deleted together with the accounts. */
  token_secret: { secret: string };
  captchas: {
    key: string;
    /** The login that required the captcha. */
    username: string;
    /** The position of the gap, which is the solution. `null` for a token that gives access to puzzles. */
    tile_x: number | null;
    /** Set once the puzzle is solved. Valid for one login. */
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
    // "Anna" and "anna" are the same account.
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
  // Attackers try thousands of unknown usernames. Their counters are deleted after a day.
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
  // The index made every count a new row version with its own entry. Without it, rows are updated in place.
  "5 attempts in place": ["DROP INDEX attempts_age"],
};
