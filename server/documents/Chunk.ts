/** A paragraph of a document, or the heading of a chapter. */
export interface Block {
  readonly text: string;
  /** Only headings have one; 1 is the highest. */
  readonly level?: number;
  readonly page?: number;
}

/** A section of a document, long enough for half a dozen cards. */
export interface Chunk {
  readonly title: string;
  readonly breadcrumb: string;
  readonly pageStart: number;
  readonly pageEnd: number;
  readonly content: string;
  /** Why nothing can be learnt from it: a table of contents, hardly any text, or garbled letters. */
  readonly pruned: "contents" | "short" | "salad" | undefined;
}
