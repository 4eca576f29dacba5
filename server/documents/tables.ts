import type { ColumnType, Generated } from "kysely";
import type { AccountId } from "../core/Api";
import type { Migrations } from "../database/migrate";
import type { Chunk } from "./Chunk";
import type { DocumentErrorKind } from "./documentErrors";

export interface DocumentTables {
  /** The file itself is not stored. It is parsed in memory. */
  documents: {
    id: Generated<number>;
    account_id: AccountId;
    filename: string;
    file_size: number;
    ext: string;
    status: "parsing" | "parsed" | "failed";
    fault: DocumentErrorKind | null;
    created_at: Date;
    /** The last heartbeat of the process that parses it. */
    seen_at: Date;
  };
  document_chunks: {
    id: Generated<number>;
    document_id: number;
    index: number;
    title: string;
    breadcrumb: string;
    page_start: number;
    page_end: number;
    content: string;
    pruned: ColumnType<Chunk["pruned"] | null, string | null, never>;
  };
}

export const documentMigrations: Migrations = {
  "1 documents": [
    `CREATE TABLE documents (
      id bigserial PRIMARY KEY,
      account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE,
      filename text NOT NULL,
      file_size integer NOT NULL,
      ext text NOT NULL,
      status text NOT NULL,
      fault text,
      created_at timestamptz NOT NULL,
      seen_at timestamptz NOT NULL
    )`,
    "CREATE INDEX documents_of_account ON documents (account_id)",
    "CREATE INDEX documents_by_time ON documents (created_at)",
    `CREATE TABLE document_chunks (
      id bigserial PRIMARY KEY,
      document_id bigint NOT NULL REFERENCES documents ON DELETE CASCADE,
      "index" integer NOT NULL,
      title text NOT NULL,
      breadcrumb text NOT NULL,
      page_start integer NOT NULL,
      page_end integer NOT NULL,
      content text NOT NULL,
      pruned text,
      UNIQUE (document_id, "index")
    )`,
  ],
};
