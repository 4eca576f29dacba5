import type { ColumnType, Generated } from "kysely";
import type { Migrations } from "../database/migrate";

type Time = ColumnType<Date, Date | string, Date | string>;

export interface ReminderTables {
  /** One for each phone, known by the address that its browser's push service gave it. */
  reminders: {
    endpoint: string;
    p256dh: string;
    auth: string;
    hour: number;
    minute: number;
    time_zone: string;
    language: "zh" | "en";
    next_at: Time;
    /** One has reached it. Those that nobody ever took wait until the others are sent. */
    has_arrived: Generated<boolean>;
    /** On so many days, one after the other, it has taken none. */
    failures: Generated<number>;
    /** The last of the study days that have no cards. */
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
