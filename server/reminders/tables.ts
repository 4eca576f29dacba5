import type { ColumnType, Generated } from "kysely";
import type { Migrations } from "../database/migrate";

type Time = ColumnType<Date, Date | string, Date | string>;

export interface ReminderTables {
  /** One per phone. The key is the address that the browser's push service has given it. */
  reminders: {
    endpoint: string;
    p256dh: string;
    auth: string;
    hour: number;
    minute: number;
    time_zone: string;
    language: "zh" | "en";
    next_at: Time;
    /** Whether a reminder has ever arrived. Addresses without any come last. */
    has_arrived: Generated<boolean>;
    /** Failures in a row, on as many days. */
    failures: Generated<number>;
    /** The last study day on which no cards are due. */
    finished_day: string | null;
  };
}

export const reminderMigrations: Migrations = {
  "1 reminders": [
    `CREATE TABLE reminders (
      endpoint text PRIMARY KEY, p256dh text NOT NULL, auth text NOT NULL,
      hour integer NOT NULL, minute integer NOT NULL, time_zone text NOT NULL, language text NOT NULL,
      next_at timestamptz NOT NULL, finished_day text
    )`,
    "CREATE INDEX reminders_next ON reminders (next_at)",
  ],
  "2 arrived": ["ALTER TABLE reminders ADD COLUMN has_arrived boolean NOT NULL DEFAULT false"],
  "3 failures": ["ALTER TABLE reminders ADD COLUMN failures integer NOT NULL DEFAULT 0"],
};
