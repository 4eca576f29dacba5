import type { AccountId, LoginId } from "../core/Api";
import type { Migrations } from "../database/migrate";

export interface EconomyTables {
  /** The balance of an account. The daily pools belong to `day`: on a later day, they are full again. */
  economy: {
    account_id: AccountId;
    xp: number;
    day: string;
    base_energy: number;
    extra_energy: number;
    base_gems: number;
    extra_gems: number;
    permanent_gems: number;
  };
  /** What was studied on a day, in the learner's time zone. */
  economy_days: {
    account_id: AccountId;
    day: string;
    cards: number;
    study_xp: number;
  };
  /** The rewards that were granted, by the `request_id` that the phone has sent. */
  economy_requests: {
    account_id: AccountId;
    request_id: string;
    day: string;
    /** Null for study reports, which were stored here in the past. */
    placement: string | null;
  };
  /**
   * The last study report of each phone, to recognize it if it is repeated. A phone sends the next report
   * only when this one has arrived. Older ones are replaced: phones report every card, which would fill the
   * disk.
   */
  economy_reports: {
    account_id: AccountId;
    login_id: LoginId;
    request_id: string;
    day: string;
    /** Null for older apps, which do not number their reports. */
    number: number | null;
  };
  /** Gems that were reserved or charged for a request, by the pool and day that they came from. */
  economy_payments: {
    account_id: AccountId;
    request_id: string;
    day: string;
    base_gems: number;
    extra_gems: number;
    permanent_gems: number;
    /** When the reservation ends. Null once the gems are charged. */
    held_until: Date | null;
  };
}

export const economyMigrations: Migrations = {
  "1 economy": [
    `CREATE TABLE economy (
      account_id bigint PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
      xp bigint NOT NULL DEFAULT 0,
      day text NOT NULL,
      base_energy integer NOT NULL,
      extra_energy integer NOT NULL DEFAULT 0,
      base_gems integer NOT NULL,
      extra_gems integer NOT NULL DEFAULT 0,
      permanent_gems integer NOT NULL DEFAULT 0
    )`,
    `CREATE TABLE economy_days (
      account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE,
      day text NOT NULL,
      cards integer NOT NULL DEFAULT 0,
      study_xp integer NOT NULL DEFAULT 0,
      PRIMARY KEY (account_id, day)
    )`,
    `CREATE TABLE economy_requests (
      account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE,
      request_id text NOT NULL,
      day text NOT NULL,
      placement text,
      PRIMARY KEY (account_id, request_id)
    )`,
  ],
  "2 payments": [
    `CREATE TABLE economy_payments (
      account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE,
      request_id text NOT NULL,
      day text NOT NULL,
      base_gems integer NOT NULL,
      extra_gems integer NOT NULL,
      permanent_gems integer NOT NULL,
      held_until timestamptz,
      PRIMARY KEY (account_id, request_id)
    )`,
  ],
  "3 claims": [
    "CREATE INDEX economy_requests_claims ON economy_requests (account_id, day, placement) WHERE placement IS NOT NULL",
  ],
  "4 reports": [
    `CREATE TABLE economy_reports (
      account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE,
      login_id bigint NOT NULL,
      request_id text NOT NULL,
      day text NOT NULL,
      PRIMARY KEY (account_id, login_id)
    )`,
    // Reports used to be stored with the requests, maybe millions of them, which are deleted there when they
    // are old. The last one of each account is copied, because it may be repeated. Its phone is unknown.
    `INSERT INTO economy_reports SELECT DISTINCT ON (account_id) account_id, 0, request_id, day FROM economy_requests
      WHERE placement IS NULL AND day > to_char(now() - interval '4 days', 'YYYY-MM-DD') ORDER BY account_id, ctid DESC`,
  ],
  "5 numbers of reports": ["ALTER TABLE economy_reports ADD COLUMN number bigint"],
};
