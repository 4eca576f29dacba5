import type { Generated } from "kysely";
import type { Migrations } from "../database/migrate";
import type { AccountId } from "../frame/Api";

export interface AiTables {
  /** Each time a model is asked for something. The questions are not kept, and the answers for a week. */
  ai_runs: {
    id: Generated<number>;
    account_id: AccountId;
    request_id: string;
    is_paid: boolean;
    state: "running" | "done" | "failed" | "cancelled";
    /** What the learner gets, once it is done. */
    answer: string | null;
    /** How many characters they have read so far, as of `seen_at`. */
    heard: Generated<number>;
    started_at: Date;
    /** When whoever works on it was last heard of. */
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
