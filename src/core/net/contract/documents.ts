import * as v from "valibot";
import { endpoint } from "./endpoint";
import { id, paged, wholeNumber } from "./values";

/** Only who sent a document sees it. Its chunks are deleted after seven days, the file as soon as it is read. */

export const largestDocument = 20 * 1024 * 1024;

/** Text, Markdown, PDF, Word and EPUB. */
export const documentExtensions = ["txt", "md", "markdown", "pdf", "docx", "epub"] as const;

export const documentCodes = {
  /** A kind of file that nobody here can read. */
  unknownKind: 7001,
  /** Too many are waiting to be read. */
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
  /** Empty in a list that was asked for without it. */
  content: text,
  word_count: whole,
  token_count: whole,
  status: v.nullish(v.string(), "parsed"),
  card_count: whole,
  error_msg: v.nullish(v.string()),
  /** No text to learn from: a table of contents, an index. */
  is_pruned: v.nullish(v.boolean(), false),
  prune_reason: v.nullish(v.string()),
});

export const learnerDocument = v.object({
  id: whole,
  title: text,
  filename: text,
  file_size: whole,
  ext: text,
  /** parsing, parsed or failed; others may say ready. */
  status: text,
  error_msg: v.nullish(v.string()),
  total_chunks: whole,
});

/** Takes a form with the `file`. */
export const uploadDocument = endpoint({
  method: "POST",
  path: "/app/document/upload",
  data: v.object({ id: v.nullish(v.number()), docId: v.nullish(v.number()) }),
  needsLogin: true,
});

/** In a query it arrives as text. */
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

/** With its content. */
export const fetchDocumentChunk = endpoint({
  method: "GET",
  path: "/app/document/chunks/:id",
  request: v.object({ id }),
  data: documentChunk,
  needsLogin: true,
});

/**
 * Answers with an event stream: `event: chunk` with `{ chunk, total_chunks }` for each chunk, those that are there
 * already as well; then `event: complete` or `event: error` with `{ status, error_msg }`.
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
