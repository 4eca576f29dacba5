import type * as v from "valibot";
import { mostCards } from "../../../core/net/contract/ai";
import type { documentChunk } from "../../../core/net/contract/documents";
import type { Text } from "../../../core/text/Text";

export type DocumentChunk = v.InferOutput<typeof documentChunk>;

/** A long text that the learner has sent, and what has been read of it. */
export interface LearnerDocument {
  readonly name: string;
  /** Number of the account. Nobody else gets to see it. */
  readonly owner: number;
  /** The server's; none while it is on its way there. */
  readonly id?: number;
  /**
   * `closed`: from an earlier time, its text is on the server only. `silent`: the server may still be reading, but nothing
   * is heard of it.
   */
  readonly phase: "closed" | "sending" | "reading" | "silent" | "ready" | "failed";
  /** Why it failed. */
  readonly error?: Text;
  /** How much has been sent, from 0 to 1. */
  readonly sent: number;
  /** In the order of the text. */
  readonly chunks: readonly DocumentChunk[];
  /** Those that the learner has ticked, or not, other than they came. */
  readonly changed: ReadonlySet<number>;
  /** Those that there are cards of. */
  readonly used: ReadonlySet<number>;
}

export const newDocument = (parts: Pick<LearnerDocument, "name" | "owner"> & Partial<LearnerDocument>) => ({
  phase: "sending" as const,
  sent: 0,
  chunks: [],
  changed: new Set<number>(),
  used: new Set<number>(),
  ...parts,
});

/** Text to learn from is ticked until there are cards of it; lists of contents and the like are not. */
const comesTicked = ({ used }: LearnerDocument, { id, is_pruned }: DocumentChunk): boolean =>
  !is_pruned && !used.has(id);

export const isTicked = (document: LearnerDocument, chunk: DocumentChunk): boolean =>
  document.changed.has(chunk.id) !== comesTicked(document, chunk);

export const tickedChunks = (document: LearnerDocument) =>
  document.chunks.filter((chunk) => isTicked(document, chunk));

/** Ticks these chunks, or unticks them. Those that come later are as they come. */
export function withTicks(
  document: LearnerDocument,
  chunks: readonly DocumentChunk[],
  isOn: boolean,
): LearnerDocument {
  const changed = new Set(document.changed);
  for (const chunk of chunks) {
    if (isOn === comesTicked(document, chunk)) changed.delete(chunk.id);
    else changed.add(chunk.id);
  }
  return { ...document, changed };
}

/** A chunk that comes again takes the place of the old one. */
export function withChunks(document: LearnerDocument, arrived: readonly DocumentChunk[]): LearnerDocument {
  const byId = new Map(document.chunks.map((chunk) => [chunk.id, chunk]));
  for (const chunk of arrived) if (chunk.id > 0) byId.set(chunk.id, chunk);
  return { ...document, chunks: [...byId.values()].sort((one, other) => one.index - other.index) };
}

/** The next ticked chunks that one request makes the most of: one in any case. */
export function nextPortion(document: LearnerDocument, longest: number): DocumentChunk[] {
  const portion: DocumentChunk[] = [];
  let length = 0;
  for (const chunk of tickedChunks(document)) {
    length += chunk.content.length;
    if (portion.length > 0 && (length > longest || portion.length === mostCards)) break;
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

/** Cards were made of these: they are ticked no longer, and say so. */
export function withUsed(document: LearnerDocument, chunkIds: readonly number[]): LearnerDocument {
  const changed = new Set(document.changed);
  for (const id of chunkIds) changed.delete(id);
  return { ...document, changed, used: new Set([...document.used, ...chunkIds]) };
}
