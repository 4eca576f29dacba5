import {
  documentCodes,
  documentExtensions,
  maxDocumentSize,
  uploadDocument,
} from "../../src/core/net/contract/documents";
import type { Text } from "../../src/core/text/Text";
import type { AccountId, Api, SignedIn } from "../core/Api";
import { checkDiskSpace } from "../core/freeDiskSpace";
import { Refusal, tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import type { ServerContext } from "../core/ServerFeature";
import { serverLog } from "../core/serverLog";
import { heartbeatCutoff } from "../core/startHeartbeat";
import type { DocumentJobs } from "./DocumentJobs";
import type { DocumentTables } from "./tables";

const texts = {
  unknownKind: {
    zh: "请选择 PDF、Word（.docx）、EPUB、Markdown 或文本文件",
    en: "Choose a PDF, Word (.docx), EPUB, Markdown or text file",
  },
  busy: {
    zh: "正在解析的文档较多，请稍后再试",
    en: "The server is busy reading other documents. Please try again later.",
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

/** Rate limit for an account. Deleted documents use disk space until the next `VACUUM`. */
const maxUploads = { caller: 100, per: "day" } as const;
/** The total size of waiting documents, in bytes. They are kept in memory. */
const maxWaitingBytes = 160 * 1024 * 1024;
/** For an account: one document is being parsed, another one may wait. */
const maxUnread = 2;
/** For an account. Phones keep one document each, and delete the previous one. */
const maxKept = 20;

const signatures: Readonly<Record<string, RegExp>> = {
  pdf: /%PDF-/,
  docx: /^PK/,
  epub: /^PK/,
};

/** Receives uploaded documents, and limits their number and size. Parsing continues in the background. */
export function receiveDocuments(
  api: Api,
  { database, settings, now }: ServerContext<DocumentTables & AttemptTables>,
  jobs: DocumentJobs,
) {
  async function admit({ accountId }: SignedIn) {
    await checkDiskSpace(settings.dataFolder);
    const isTooMuch =
      (await exceedsRateLimit("documents", { database, now: now(), limit: maxUploads })) ||
      (await jobs.countChunks());
    if (isTooMuch) throw tooManyRequests(texts.tooMany);
    const unreadDocuments = await database
      .selectFrom("documents")
      .select("id")
      .where("account_id", "=", accountId)
      .where("status", "=", "parsing")
      .where("seen_at", ">=", heartbeatCutoff(now()))
      .execute();
    if (unreadDocuments.length >= maxUnread) throw new Refusal(documentCodes.busy, texts.waiting);
    if (jobs.waiting >= maxWaitingBytes) throw new Refusal(documentCodes.busy, texts.busy);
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
          .offset(maxKept),
      )
      .execute();

  api.receive(uploadDocument, { maxSize: maxDocumentSize, admit }, async (file, { accountId }) => {
    const ext = file.name.split(".").at(-1)!.toLowerCase();
    const bytes = new Uint8Array(await file.arrayBuffer());
    const start = Buffer.from(bytes.subarray(0, 1024)).toString("latin1");
    if (!documentExtensions.some((extension) => extension === ext) || signatures[ext]?.test(start) === false)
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
    jobs
      .read(id, { bytes, ext })
      .catch((error) => serverLog.error(`The status of document ${id} could not be stored`, error));
    return { id, docId: id };
  });
}
