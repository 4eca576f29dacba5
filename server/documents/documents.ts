import { setTimeout as wait } from "node:timers/promises";
import type { Selectable } from "kysely";
import type * as v from "valibot";
import * as contract from "../../src/core/net/contract/documents";
import type { Text } from "../../src/core/text/Text";
import type { AccountId, StreamEvent } from "../core/Api";
import { notFound } from "../core/Refusal";
import type { AttemptTables } from "../core/rateLimit";
import { defineFeature } from "../core/ServerFeature";
import { heartbeatCutoff } from "../core/startHeartbeat";
import type { Chunk } from "./Chunk";
import { DocumentJobs } from "./DocumentJobs";
import { documentErrors } from "./documentErrors";
import { receiveDocuments } from "./receiveDocuments";
import { type DocumentTables, documentMigrations } from "./tables";

const missingDocument: Text = { zh: "文档不存在或已删除", en: "This document no longer exists" };

const prunedTexts = {
  contents: { zh: "目录或索引", en: "Table of contents or index" },
  short: { zh: "几乎没有文字", en: "Almost no text" },
  salad: { zh: "文字乱码", en: "Garbled text" },
} satisfies Record<NonNullable<Chunk["pruned"]>, Text>;

const keptMs = 7 * 24 * 3600_000;

type Document = Selectable<DocumentTables["documents"]>;
type StoredChunk = Selectable<DocumentTables["document_chunks"]>;

/** Long documents that learners make cards from. Every endpoint checks the owner. */
export const documents = defineFeature<DocumentTables & AttemptTables>({
  name: "documents",
  migrations: documentMigrations,
  tidy: ({ database, now }) =>
    database
      .deleteFrom("documents")
      .where("created_at", "<", new Date(now() - keptMs))
      .execute(),
  serve(api, context) {
    const { database, now } = context;
    const jobs = new DocumentJobs(context);

    async function findDocument(id: number, accountId: AccountId): Promise<Document> {
      const found = await database
        .selectFrom("documents")
        .selectAll()
        .where("id", "=", id)
        .where("account_id", "=", accountId)
        .executeTakeFirst();
      if (!found) throw notFound(missingDocument);
      if (found.status !== "parsing" || found.seen_at >= heartbeatCutoff(now())) return found;
      await jobs.end(id, "lost");
      return findDocument(id, accountId);
    }

    async function countChunks(documentId: number): Promise<number> {
      const { count } = await database
        .selectFrom("document_chunks")
        .select((by) => by.fn.countAll<number>().as("count"))
        .where("document_id", "=", documentId)
        .executeTakeFirstOrThrow();
      return count;
    }

    receiveDocuments(api, context, jobs);

    api.handle(contract.fetchDocument, async ({ id }, { accountId, language }) => {
      const document = await findDocument(id, accountId);
      return documentFor(document, await countChunks(id), language);
    });

    api.handle(
      contract.fetchDocumentChunks,
      async ({ id, page, page_size, include_content }, { accountId, language }) => {
        await findDocument(id, accountId);
        const chunks = await database
          .selectFrom("document_chunks")
          .selectAll()
          .where("document_id", "=", id)
          .orderBy("index")
          .offset((page - 1) * page_size)
          .limit(page_size)
          .execute();
        const items = chunks.map((chunk) => ({
          ...chunkFor(chunk, language),
          ...(!include_content && { content: "" }),
        }));
        return { items, total: await countChunks(id), page, size: page_size };
      },
    );

    api.handle(contract.fetchDocumentChunk, async ({ id }, { accountId, language }) => {
      const chunk = await database
        .selectFrom("document_chunks")
        .innerJoin("documents", "documents.id", "document_id")
        .selectAll("document_chunks")
        .where("document_chunks.id", "=", id)
        .where("account_id", "=", accountId)
        .executeTakeFirst();
      if (!chunk) throw notFound(missingDocument);
      return chunkFor(chunk, language);
    });

    api.stream(contract.followDocument, async ({ id }, { accountId, language }) => {
      await findDocument(id, accountId);
      return follow(id, accountId, language);
    });

    /** Streams new chunks by polling the database, because another process may be parsing the document. */
    async function* follow(
      id: number,
      accountId: AccountId,
      language: "zh" | "en",
    ): AsyncGenerator<StreamEvent | undefined> {
      for (let sentCount = 0; ; ) {
        const document = await findDocument(id, accountId).catch(() => undefined);
        if (!document) {
          yield { event: "error", data: { status: "failed", error_msg: missingDocument[language] } };
          return;
        }
        const chunks = await database
          .selectFrom("document_chunks")
          .selectAll()
          .where("document_id", "=", id)
          .where("index", ">=", sentCount)
          .orderBy("index")
          .limit(50)
          .execute();
        const total_chunks = chunks.length > 0 ? await countChunks(id) : sentCount;
        for (const chunk of chunks)
          yield { event: "chunk", data: { chunk: chunkFor(chunk, language), total_chunks } };
        sentCount += chunks.length;
        if (chunks.length > 0) continue;
        const { status, fault } = document;
        if (status === "parsed") {
          yield { event: "complete", data: { status, total_chunks } };
          return;
        }
        if (status === "failed") {
          yield { event: "error", data: { status, error_msg: documentErrors[fault ?? "lost"][language] } };
          return;
        }
        await wait(300);
        // Lets the stream notice if the client has disconnected.
        yield undefined;
      }
    }

    api.handle(contract.deleteDocument, async ({ id }, { accountId }) => {
      await findDocument(id, accountId);
      await database.deleteFrom("documents").where("id", "=", id).execute();
      jobs.cancel(id);
    });

    return () => jobs.stop();
  },
});

function documentFor(
  { id, filename, file_size, ext, status, fault }: Document,
  total_chunks: number,
  language: "zh" | "en",
): v.InferInput<typeof contract.learnerDocument> {
  return {
    id,
    title: filename.replace(/\.\w+$/, ""),
    filename,
    file_size,
    ext,
    status,
    error_msg: fault && documentErrors[fault][language],
    total_chunks,
  };
}

function chunkFor(
  { breadcrumb, pruned, ...chunk }: StoredChunk,
  language: "zh" | "en",
): v.InferInput<typeof contract.documentChunk> {
  const characters = chunk.content.match(/\p{Script=Han}/gu)?.length ?? 0;
  const words = chunk.content.match(/[\p{L}\p{N}]+/gu)?.length ?? 0;
  return {
    ...chunk,
    chapter_breadcrumb: breadcrumb,
    word_count: characters || words,
    token_count: Math.ceil(characters + (chunk.content.length - characters) / 4),
    status: "parsed",
    is_pruned: pruned !== null,
    prune_reason: pruned && prunedTexts[pruned][language],
  };
}
