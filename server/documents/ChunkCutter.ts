/** A paragraph of a document, or the heading of a chapter. */
export interface Block {
  readonly text: string;
  /** Only headings have one; 1 is the highest. */
  readonly level?: number;
  readonly page?: number;
}

export interface Chunk {
  readonly title: string;
  readonly breadcrumb: string;
  readonly pageStart: number;
  readonly pageEnd: number;
  readonly content: string;
  /** Why there is nothing to learn from it. */
  readonly pruned: "contents" | "short" | undefined;
}

/** In characters: what makes half a dozen cards. */
const usualLength = 1800;
/** Chapters below that are read together with the next one. */
const shortChapter = 200;
const longestTitle = 80;

/** Cuts a document along its chapters, while it is still being read. */
export class ChunkCutter {
  private path: { level: number; title: string }[] = [];
  private parts: string[] = [];
  private length = 0;
  private head = { title: "", breadcrumb: "", part: 1 };
  private pages: number[] = [];

  add({ text, level, page }: Block): Chunk[] {
    if (level !== undefined) return this.beginChapter(text, level, page);
    const chunks: Chunk[] = [];
    for (const piece of cutText(text)) {
      if (this.length > 0 && this.length + piece.length > usualLength) {
        chunks.push(...this.end());
        this.head = { ...this.head, part: this.head.part + 1 };
      }
      this.take(piece, page);
    }
    return chunks;
  }

  /** What is left. */
  end(): Chunk[] {
    const { parts, pages, head } = this;
    this.parts = [];
    this.pages = [];
    this.length = 0;
    const content = parts.join("\n\n");
    if (!content) return [];
    const title = head.title || content.split("\n")[0]!.slice(0, 40);
    return [
      {
        title: head.title && head.part > 1 ? `${title} (${head.part})` : title,
        breadcrumb: head.breadcrumb,
        pageStart: pages[0] ?? 0,
        pageEnd: pages.at(-1) ?? 0,
        content,
        pruned: prunedAs(head.title, content),
      },
    ];
  }

  private beginChapter(text: string, level: number, page: number | undefined): Chunk[] {
    const title = text.replace(/\s+/g, " ").slice(0, longestTitle);
    const isOfSameChapter = this.path.length > 0 && level > this.path[0]!.level;
    this.path = [...this.path.filter((chapter) => chapter.level < level), { level, title }];
    if (isOfSameChapter && this.length > 0 && this.length < shortChapter) {
      this.take(text, page);
      return [];
    }
    const chunks = this.end();
    this.head = { title, breadcrumb: this.path.map((chapter) => chapter.title).join(" › "), part: 1 };
    return chunks;
  }

  private take(text: string, page: number | undefined) {
    this.parts.push(text);
    this.length += text.length;
    if (page !== undefined) this.pages.push(page);
  }
}

/** A long paragraph ends where a sentence does, or at least somewhere. */
function cutText(text: string): string[] {
  if (text.length <= usualLength) return [text];
  const sentences = text.match(/[^。！？!?\n]{1,600}?(?:[。！？!?\n]+|\.(?=\s)|$)|[\s\S]{1,600}/g) ?? [];
  const pieces = [""];
  for (const sentence of sentences) {
    if (pieces.at(-1)!.length + sentence.length > usualLength) pieces.push("");
    pieces[pieces.length - 1] += sentence;
  }
  return pieces.flatMap((piece) => piece.trim() || []);
}

const listTitles =
  /^(目\s*录|目\s*次|索\s*引|参考文献|版权(页|声明|信息)?|(table of )?contents|((general|concept|subject) )?index|references|bibliography|copyright)$/i;

function prunedAs(title: string, content: string): Chunk["pruned"] {
  const entries = content.match(/(?:\.\s*){3,}\d+|…+\s*\d+/g) ?? [];
  if (entries.length >= 5 || listTitles.test(title.trim())) return "contents";
  return content.replace(/\s/g, "").length < 20 ? "short" : undefined;
}
