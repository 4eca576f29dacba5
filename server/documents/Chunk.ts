/** A paragraph of a document, or the heading of a chapter. */
export interface Block {
  readonly text: string;
  /** Only headings have one; 1 is the highest. */
  readonly level?: number;
  readonly page?: number;
}

/** A part of a document that is long enough for half a dozen cards. */
export interface Chunk {
  readonly title: string;
  readonly breadcrumb: string;
  readonly pageStart: number;
  readonly pageEnd: number;
  readonly content: string;
  /** Why there is nothing to learn from it. */
  readonly pruned: "contents" | "short" | "salad" | undefined;
}
