import type * as v from "valibot";
import { maxCards } from "../../../core/net/contract/ai";
import type { documentChunk } from "../../../core/net/contract/documents";
import type { Text } from "../../../core/text/Text";

export type DocumentChunk = v.InferOutput<typeof documentChunk>;

/** A document that the learner has uploaded, and the chunks that the server has read so far. */
export interface LearnerDocument {
  readonly name: string;
  /** The id of the account that uploaded it. Other accounts on this phone do not see it. */
  readonly owner: number;
  /** The server's id. `undefined` during the upload. */
  readonly id?: number;
  /**
   * `closed`: restored after a restart, with its text only on the server. `silent`: the server does not
   * respond, but may still be reading.
   */
  readonly phase: "closed" | "sending" | "reading" | "silent" | "ready" | "failed";
  readonly error?: Text;
  /** The uploaded part, from 0 to 1. */
  readonly uploadProgress: number;
  /** In the order of the text. */
  readonly chunks: readonly DocumentChunk[];
  /** The ids of chunks whose tick the learner has changed. */
  readonly changed: ReadonlySet<number>;
  /** The ids of chunks that cards were made from. */
  readonly used: ReadonlySet<number>;
}

export const newDocument = (parts: Pick<LearnerDocument, "name" | "owner"> & Partial<LearnerDocument>) => ({
  phase: "sending" as const,
  uploadProgress: 0,
  chunks: [],
  changed: new Set<number>(),
  used: new Set<number>(),
  ...parts,
});

/** Whether a chunk is ticked by default: not if it has cards, or is a table of contents or the like. */
const isTickedByDefault = ({ used }: LearnerDocument, { id, is_pruned }: DocumentChunk): boolean =>
  !is_pruned && !used.has(id);

export const isTicked = (document: LearnerDocument, chunk: DocumentChunk): boolean =>
  document.changed.has(chunk.id) !== isTickedByDefault(document, chunk);

export const tickedChunks = (document: LearnerDocument) =>
  document.chunks.filter((chunk) => isTicked(document, chunk));

/** Ticks or unticks these chunks. Chunks that arrive later have their default. */
export function withTicks(
  document: LearnerDocument,
  chunks: readonly DocumentChunk[],
  isOn: boolean,
): LearnerDocument {
  const changed = new Set(document.changed);
  for (const chunk of chunks) {
    if (isOn === isTickedByDefault(document, chunk)) changed.delete(chunk.id);
    else changed.add(chunk.id);
  }
  return { ...document, changed };
}

/** Adds chunks, and replaces those with the same id. */
export function withChunks(document: LearnerDocument, newChunks: readonly DocumentChunk[]): LearnerDocument {
  const byId = new Map(document.chunks.map((chunk) => [chunk.id, chunk]));
  for (const chunk of newChunks) if (chunk.id > 0) byId.set(chunk.id, chunk);
  return { ...document, chunks: [...byId.values()].sort((one, other) => one.index - other.index) };
}

/** Returns the next ticked chunks for one request: at most `maxLength` characters, but at least one chunk. */
export function nextPortion(document: LearnerDocument, maxLength: number): DocumentChunk[] {
  const portion: DocumentChunk[] = [];
  let length = 0;
  for (const chunk of tickedChunks(document)) {
    length += chunk.content.length;
    if (portion.length > 0 && (length > maxLength || portion.length === maxCards)) break;
    portion.push(chunk);
  }
  return portion;
}

export const textOfChunks = (chunks: readonly DocumentChunk[]): string =>
  chunks
    .map(({ chapter_breadcrumb: chapters, title, content }) =>
      [chapters, content || title].filter(Boolean).join("\n"),
    )
    .join("\n\n");

/** Marks chunks as used, which unticks them. */
export function withUsed(document: LearnerDocument, chunkIds: readonly number[]): LearnerDocument {
  const changed = new Set(document.changed);
  for (const id of chunkIds) changed.delete(id);
  return { ...document, changed, used: new Set([...document.used, ...chunkIds]) };
}
