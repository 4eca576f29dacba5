import { setTimeout as wait } from "node:timers/promises";
import type { Selectable } from "kysely";
import type * as v from "valibot";
import * as contract from "../../src/core/net/contract/documents";
import { documentCodes, documentExtensions, largestDocument } from "../../src/core/net/contract/documents";
import type { Text } from "../../src/core/text/Text";
import type { AccountId, Caller, SignedIn, StreamEvent } from "../frame/Api";
import { type AttemptTables, countToday } from "../frame/attempts";
import { notFound, Refusal, tooMany } from "../frame/Refusal";
import { subject } from "../frame/Subject";
import { serverLog } from "../frame/serverLog";
import { lostBefore } from "../frame/showAlive";
import { checkSpace } from "../frame/spaceLeft";
import type { Chunk } from "./Chunk";
import { faults } from "./faults";
import { Readings } from "./Readings";
import { type DocumentTables, documentMigrations } from "./tables";

const texts = {
  gone: { zh: "文档不存在或已删除", en: "This document no longer exists" },
  unknownKind: {
    zh: "请选择 PDF、Word（.docx）、EPUB、Markdown 或文本文件",
    en: "Choose a PDF, Word (.docx), EPUB, Markdown or text file",
  },
  busy: {
    zh: "正在解析的文档较多，请稍后再试",
    en: "Many documents are being read right now. Please try again later.",
  },
  waiting: {
    zh: "上一份文档还在排队解析，请稍后再上传",
    en: "Your last document is still waiting to be read. Please try again in a moment.",
  },
  tooMany: {
    zh: "今天上传的文档过多，请明天再试",
    en: "Too many documents today. Please try again tomorrow.",
  },
} satisfies Record<string, Text>;

const prunedTexts = {
  contents: { zh: "目录或索引", en: "A list of contents" },
  short: { zh: "几乎没有文字", en: "Hardly any text" },
  salad: { zh: "文字乱码", en: "Garbled letters" },
} satisfies Record<NonNullable<Chunk["pruned"]>, Text>;

const keptMs = 7 * 24 * 3600_000;
/** Of one account. What is deleted leaves its room on the disk only with the next cleaning. */
const uploadsADay = 100;
/** Of a network: hundreds of textbooks. A stranger with many accounts would fill the disk within an hour. */
const chunksADay = 200_000;
/** In bytes: each waits with its file in memory. */
const mostWaiting = 160 * 1024 * 1024;
/** Of one account: one is read, another one may wait. */
const mostUnread = 2;
/** Of one account. Phones keep one each, and delete the one before. */
const mostKept = 20;

const startOf: Readonly<Record<string, RegExp>> = {
  pdf: /%PDF-/,
  docx: /^PK/,
  epub: /^PK/,
};

type Document = Selectable<DocumentTables["documents"]>;
type StoredChunk = Selectable<DocumentTables["document_chunks"]>;

/** Long texts that learners make cards of. Every path asks for the owner. */
export const documents = subject<DocumentTables & AttemptTables>({
  name: "documents",
  migrations: documentMigrations,
  tidy: ({ database, now }) =>
    database
      .deleteFrom("documents")
      .where("created_at", "<", new Date(now() - keptMs))
      .execute(),
  serve(api, ground) {
    const { database, settings, now } = ground;
    const readings = new Readings(ground);

    async function find(id: number, accountId: AccountId): Promise<Document> {
      const found = await database
        .selectFrom("documents")
        .selectAll()
        .where("id", "=", id)
        .where("account_id", "=", accountId)
        .executeTakeFirst();
      if (!found) throw notFound(texts.gone);
      if (found.status !== "parsing" || found.seen_at >= lostBefore(now())) return found;
      await readings.end(id, "lost");
      return find(id, accountId);
    }

    async function countChunks(documentId: number): Promise<number> {
      const { count } = await database
        .selectFrom("document_chunks")
        .select((by) => by.fn.countAll<number>().as("count"))
        .where("document_id", "=", documentId)
        .executeTakeFirstOrThrow();
      return Number(count);
    }

    async function admit({ accountId, address }: SignedIn & Caller) {
      await checkSpace(settings.dataFolder);
      const count = await countToday({ database, now: now(), subject: `document from ${accountId}` });
      if (count > uploadsADay || (await readings.countChunks(address)) > chunksADay)
        throw tooMany(texts.tooMany);
      const unread = await database
        .selectFrom("documents")
        .select("id")
        .where("account_id", "=", accountId)
        .where("status", "=", "parsing")
        .where("seen_at", ">=", lostBefore(now()))
        .execute();
      if (unread.length >= mostUnread) throw new Refusal(documentCodes.busy, texts.waiting);
      if (readings.waiting >= mostWaiting) throw new Refusal(documentCodes.busy, texts.busy);
    }

    const deleteBeyond = (accountId: AccountId) =>
      database
        .deleteFrom("documents")
        .where("id", "in", (documents) =>
          documents
            .selectFrom("documents")
            .select("id")
            .where("account_id", "=", accountId)
            .orderBy("id", "desc")
            .offset(mostKept),
        )
        .execute();

    api.receive(contract.uploadDocument, { largest: largestDocument, admit }, async (file, caller) => {
      const { accountId, address } = caller;
      const ext = file.name.split(".").at(-1)!.toLowerCase();
      const bytes = new Uint8Array(await file.arrayBuffer());
      const start = Buffer.from(bytes.subarray(0, 1024)).toString("latin1");
      if (!documentExtensions.some((known) => known === ext) || startOf[ext]?.test(start) === false)
        throw new Refusal(documentCodes.unknownKind, texts.unknownKind);
      const { id } = await database
        .insertInto("documents")
        .values({
          account_id: accountId,
          filename: file.name.replaceAll("\0", "").slice(-200),
          file_size: file.size,
          ext,
          status: "parsing",
          created_at: new Date(now()),
          seen_at: new Date(now()),
        })
        .returning("id")
        .executeTakeFirstOrThrow();
      await deleteBeyond(accountId);
      readings
        .read({ id, accountId, address }, { bytes, ext })
        .catch((error) => serverLog.error("A document stays unfinished", error));
      return { id, docId: id };
    });

    api.answer(contract.fetchDocument, async ({ id }, { accountId, language }) => {
      const document = await find(id, accountId);
      return described(document, await countChunks(id), language);
    });

    api.answer(
      contract.fetchDocumentChunks,
      async ({ id, page, page_size, include_content }, { accountId, language }) => {
        await find(id, accountId);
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

    api.answer(contract.fetchDocumentChunk, async ({ id }, { accountId, language }) => {
      const chunk = await database
        .selectFrom("document_chunks")
        .innerJoin("documents", "documents.id", "document_id")
        .selectAll("document_chunks")
        .where("document_chunks.id", "=", id)
        .where("account_id", "=", accountId)
        .executeTakeFirst();
      if (!chunk) throw notFound(texts.gone);
      return chunkFor(chunk, language);
    });

    api.stream(contract.followDocument, async ({ id }, { accountId, language }) => {
      await find(id, accountId);
      return follow(id, accountId, language);
    });

    /** By looking again and again, since another process may be reading it. */
    async function* follow(
      id: number,
      accountId: AccountId,
      language: "zh" | "en",
    ): AsyncGenerator<StreamEvent | undefined> {
      for (let seen = 0; ; ) {
        const document = await find(id, accountId).catch(() => undefined);
        if (!document) {
          yield { event: "error", data: { status: "failed", error_msg: texts.gone[language] } };
          return;
        }
        const chunks = await database
          .selectFrom("document_chunks")
          .selectAll()
          .where("document_id", "=", id)
          .where("index", ">=", seen)
          .orderBy("index")
          .limit(50)
          .execute();
        const total_chunks = chunks.length > 0 ? await countChunks(id) : seen;
        for (const chunk of chunks)
          yield { event: "chunk", data: { chunk: chunkFor(chunk, language), total_chunks } };
        seen += chunks.length;
        if (chunks.length > 0) continue;
        const { status, fault } = document;
        if (status === "parsed") {
          yield { event: "complete", data: { status, total_chunks } };
          return;
        }
        if (status === "failed") {
          yield { event: "error", data: { status, error_msg: faults[fault ?? "lost"][language] } };
          return;
        }
        await wait(300);
        // Nothing new, but whoever followed may be gone.
        yield undefined;
      }
    }

    api.answer(contract.deleteDocument, async ({ id }, { accountId }) => {
      await find(id, accountId);
      await database.deleteFrom("documents").where("id", "=", id).execute();
      readings.cancel(id);
    });

    return () => readings.stop();
  },
});

function described(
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
    error_msg: fault && faults[fault][language],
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
