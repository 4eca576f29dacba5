import type { Generated } from "kysely";
import type { AccountId } from "../core/Api";
import type { Migrations } from "../database/migrate";

export interface AiTables {
  /** Requests to the model. Questions are not stored, and answers are deleted after a week. */
  ai_runs: {
    id: Generated<number>;
    account_id: AccountId;
    request_id: string;
    is_paid: boolean;
    state: "running" | "done" | "failed" | "cancelled";
    /** The answer, once it is complete. */
    answer: string | null;
    /** How many characters the learner had received at `seen_at`. */
    heard: Generated<number>;
    started_at: Date;
    /** The last heartbeat of the process that works on it. */
    seen_at: Date;
  };
}

export const aiMigrations: Migrations = {
  "1 runs": [
    `CREATE TABLE ai_runs (
      id bigserial PRIMARY KEY,
      account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE,
      request_id text NOT NULL,
      is_paid boolean NOT NULL,
      state text NOT NULL,
      answer text,
      started_at timestamptz NOT NULL,
      seen_at timestamptz NOT NULL
    )`,
    "CREATE INDEX ai_runs_of_account ON ai_runs (account_id, started_at)",
    "CREATE INDEX ai_runs_by_time ON ai_runs (started_at)",
  ],
  "2 heard": ["ALTER TABLE ai_runs ADD COLUMN heard integer NOT NULL DEFAULT 0"],
};
