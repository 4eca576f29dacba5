import type { Migrations } from "../database/migrate";
import type { AccountId, LoginId } from "../frame/Api";

export interface EconomyTables {
  /** What somebody has. The pools are those of `day`; whoever reads them on a later one finds them full again. */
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
  /** What was studied and claimed on a day, by the learner's calendar. */
  economy_days: {
    account_id: AccountId;
    day: string;
    cards: number;
    study_xp: number;
  };
  /** One for each reward that was granted, by the name that the phone gave its request. */
  economy_requests: {
    account_id: AccountId;
    request_id: string;
    day: string;
    /** None for the reports of study that stood here before. */
    placement: string | null;
  };
  /**
   * The last report of study that each phone has told. It tells the next one only when it knows that this one has arrived. Each
   * takes the place of the one before: learners tell of every card, and nobody's disk would hold that.
   */
  economy_reports: {
    account_id: AccountId;
    login_id: LoginId;
    request_id: string;
    day: string;
    /** None where the phone has an app that does not count them. */
    number: number | null;
  };
  /** Gems that were taken for a request, from which pools of which day. */
  economy_payments: {
    account_id: AccountId;
    request_id: string;
    day: string;
    base_gems: number;
    extra_gems: number;
    permanent_gems: number;
    /** They come back then, unless the result is there. None once it is. */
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
    // All of them stood among the requests before, millions maybe, and leave there when they are old. The last one of an account
    // may come again. Which phone has told it is not known.
    `INSERT INTO economy_reports SELECT DISTINCT ON (account_id) account_id, 0, request_id, day FROM economy_requests
      WHERE placement IS NULL AND day > to_char(now() - interval '4 days', 'YYYY-MM-DD') ORDER BY account_id, ctid DESC`,
  ],
  "5 numbers of reports": ["ALTER TABLE economy_reports ADD COLUMN number bigint"],
};
