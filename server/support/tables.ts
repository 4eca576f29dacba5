import type { ColumnType, Generated } from "kysely";
import type { NotificationCategory } from "../../src/core/net/contract/notifications";
import type { FeedbackStatus, FeedbackType } from "../../src/core/net/contract/support";
import type { Language } from "../../src/core/text/Text";
import type { AccountTables } from "../account/tables";
import type { AccountId } from "../core/Api";
import type { Migrations } from "../database/migrate";
import type { UploadTables } from "../uploads/uploads";

type Time = ColumnType<Date, Date, Date>;

/** The owner of a row: an account, or a phone on which nobody was signed in. */
export interface Owned {
  account_id: AccountId | null;
  anonymous_id: string | null;
}

export interface SupportTables extends AccountTables, UploadTables {
  tickets: Owned & {
    id: Generated<number>;
    feedback_code: string;
    feedback_type: FeedbackType;
    title: string;
    status: FeedbackStatus;
    satisfaction: Generated<number>;
    contact_info: string;
    app_version: string;
    os_version: string;
    device_model: string;
    /** The language in which the learner is notified of answers. */
    language: Language;
    /** The idempotency key, for retries after a lost response. */
    request_id: string | null;
    created_at: Time;
    updated_at: Time;
  };
  ticket_messages: {
    id: Generated<number>;
    ticket_id: number;
    sender_type: "user" | "support" | "system";
    sender_name: string;
    content: string;
    images: string[];
    request_id: string | null;
    created_at: Time;
  };
  /** Notifications without an owner are for everybody. */
  notifications: Owned & {
    id: Generated<number>;
    category: NotificationCategory;
    type_label: string;
    title: string;
    summary: string;
    content: string;
    icon: string;
    action_type: string;
    action_target: string;
    created_at: Time;
  };
  /** The notifications that a reader, an account or a phone, has read or deleted. */
  notification_states: { notification_id: number; reader: string; is_deleted: boolean };
}

export const supportMigrations: Migrations = {
  "1 tickets": [
    `CREATE TABLE tickets (
      id bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
      account_id bigint REFERENCES accounts ON DELETE CASCADE,
      anonymous_id text,
      feedback_code text NOT NULL UNIQUE,
      feedback_type text NOT NULL,
      title text NOT NULL,
      status text NOT NULL,
      satisfaction integer NOT NULL DEFAULT 0,
      contact_info text NOT NULL,
      app_version text NOT NULL,
      os_version text NOT NULL,
      device_model text NOT NULL,
      language text NOT NULL,
      created_at timestamptz NOT NULL,
      updated_at timestamptz NOT NULL
    )`,
    "CREATE INDEX tickets_account ON tickets (account_id)",
    "CREATE INDEX tickets_phone ON tickets (anonymous_id)",
    `CREATE TABLE ticket_messages (
      id bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
      ticket_id bigint NOT NULL REFERENCES tickets ON DELETE CASCADE,
      sender_type text NOT NULL,
      sender_name text NOT NULL,
      content text NOT NULL,
      images text[] NOT NULL,
      created_at timestamptz NOT NULL
    )`,
    "CREATE INDEX ticket_messages_ticket ON ticket_messages (ticket_id)",
  ],
  "2 names of requests": [
    "ALTER TABLE tickets ADD COLUMN request_id text UNIQUE",
    "ALTER TABLE ticket_messages ADD COLUMN request_id text, ADD UNIQUE (ticket_id, request_id)",
  ],
};

export const notificationMigrations: Migrations = {
  "1 notifications": [
    `CREATE TABLE notifications (
      id bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
      account_id bigint REFERENCES accounts ON DELETE CASCADE,
      anonymous_id text,
      category text NOT NULL,
      type_label text NOT NULL,
      title text NOT NULL,
      summary text NOT NULL,
      content text NOT NULL,
      icon text NOT NULL,
      action_type text NOT NULL,
      action_target text NOT NULL,
      created_at timestamptz NOT NULL
    )`,
    "CREATE INDEX notifications_account ON notifications (account_id)",
    "CREATE INDEX notifications_phone ON notifications (anonymous_id)",
    `CREATE TABLE notification_states (
      notification_id bigint NOT NULL REFERENCES notifications ON DELETE CASCADE,
      reader text NOT NULL,
      is_deleted boolean NOT NULL,
      PRIMARY KEY (reader, notification_id)
    )`,
  ],
};
