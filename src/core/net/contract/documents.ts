import * as v from "valibot";
import { endpoint } from "./endpoint";
import { id, paged, wholeNumber } from "./values";

/**
 * Only the account that uploaded a document can read it. The server deletes the file once it is parsed, and
 * its chunks after seven days.
 */

export const maxDocumentSize = 20 * 1024 * 1024;

export const documentExtensions = ["txt", "md", "markdown", "pdf", "docx", "epub"] as const;

export const documentCodes = {
  /** The server cannot parse this type of file. */
  unknownKind: 7001,
  /** Too many documents are waiting to be parsed. */
  busy: 7002,
} as const;

const text = v.nullish(v.string(), "");
const whole = v.pipe(v.nullish(v.number(), 0), v.integer());

export const documentChunk = v.object({
  id: whole,
  document_id: whole,
  /** Counted from 0. */
  index: whole,
  title: text,
  /** The chapters around it, such as `Plants › Leaves`. */
  chapter_breadcrumb: text,
  page_start: whole,
  page_end: whole,
  /** Empty in a list without `include_content`. */
  content: text,
  word_count: whole,
  token_count: whole,
  status: v.nullish(v.string(), "parsed"),
  card_count: whole,
  error_msg: v.nullish(v.string()),
  /** Not worth learning, such as a table of contents or an index. */
  is_pruned: v.nullish(v.boolean(), false),
  prune_reason: v.nullish(v.string()),
});

export const learnerDocument = v.object({
  id: whole,
  title: text,
  filename: text,
  file_size: whole,
  ext: text,
  /** "parsing", "parsed" or "failed". Other servers may send "ready". */
  status: text,
  error_msg: v.nullish(v.string()),
  total_chunks: whole,
});

/** Expects a form with the `file`. */
export const uploadDocument = endpoint({
  method: "POST",
  path: "/app/document/upload",
  data: v.object({ id: v.nullish(v.number()), docId: v.nullish(v.number()) }),
  needsLogin: true,
});

/** Text in a query. */
const flag = v.optional(
  v.pipe(
    v.union([v.boolean(), v.picklist(["true", "false"])]),
    v.transform((value) => value === true || value === "true"),
  ),
  false,
);

export const fetchDocument = endpoint({
  method: "GET",
  path: "/app/document/:id",
  request: v.object({ id, with_markdown: flag, with_chunks: flag, include_content: flag }),
  data: learnerDocument,
  needsLogin: true,
});

export const fetchDocumentChunks = endpoint({
  method: "GET",
  path: "/app/document/:id/chunks",
  request: v.object({
    id,
    page: paged(20).page,
    page_size: paged(20).size,
    include_content: flag,
  }),
  data: v.object({
    items: v.nullish(v.array(documentChunk), []),
    total: v.nullish(wholeNumber),
    page: v.nullish(wholeNumber, 1),
    size: v.nullish(wholeNumber),
  }),
  needsLogin: true,
});

/** Includes the content. */
export const fetchDocumentChunk = endpoint({
  method: "GET",
  path: "/app/document/chunks/:id",
  request: v.object({ id }),
  data: documentChunk,
  needsLogin: true,
});

/**
 * Responds with server-sent events: `chunk` with `{ chunk, total_chunks }` for each chunk, also for those
 * that existed before the request. Then `complete`, or `error` with `{ status, error_msg }`.
 */
export const followDocument = endpoint({
  method: "GET",
  path: "/app/document/:id/stream",
  request: v.object({ id }),
  needsLogin: true,
});

export const deleteDocument = endpoint({
  method: "POST",
  path: "/app/document/:id/delete",
  request: v.object({ id }),
  needsLogin: true,
});
