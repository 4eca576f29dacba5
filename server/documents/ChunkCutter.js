/** In characters. Enough text for half a dozen cards. */
const targetLength = 1800;
/** In characters. Shorter chapters are joined with the next one. */
const minChapterLength = 200;
const maxTitleLength = 80;

/**
 * Splits a document at its chapters while it is being parsed, and long chapters into chunks of equal length.
 * Runs in the document's worker thread, so that a malicious text cannot block the server.
 */
export class ChunkCutter {
  #path = [];
  #pieces = [];
  /** The total length of `#pieces`. */
  #length = 0;
  #head = { title: "", breadcrumb: "", part: 1 };
  /** The last heading, until text follows it. */
  #lastHeading;

  /**
   * @param {import("./Chunk").Block} block
   * @returns {import("./Chunk").Chunk[]}
   */
  add({ text, level, page }) {
    const lastHeading = this.#lastHeading;
    if (level === undefined) this.#lastHeading = undefined;
    else if (level !== lastHeading?.level) return this.#beginChapter(text, level, page);
    else if (this.#pieces.length === 0 && lastHeading.text.length + text.length < maxTitleLength) {
      // A heading may have two lines.
      this.#lastHeading = undefined;
      return this.#beginChapter(`${lastHeading.text} ${text}`, level, page);
    }
    // Several large lines in a row are text, not headings.
    this.#addText(text, page);
    const chunks = [];
    // Keeps enough text to split the rest into whole chunks.
    while (this.#length > 4 * targetLength) chunks.push(this.#take(targetLength));
    return chunks;
  }

  /**
   * Returns the remaining chunks.
   *
   * @returns {import("./Chunk").Chunk[]}
   */
  end() {
    if (this.#lastHeading && this.#pieces.length === 0)
      this.#addText(this.#lastHeading.text, this.#lastHeading.page);
    this.#lastHeading = undefined;
    const chunks = [];
    let count = Math.max(1, Math.round(this.#length / targetLength));
    for (; this.#pieces.length > 0; count -= 1) {
      chunks.push(this.#take(count > 1 ? this.#length / count : Number.POSITIVE_INFINITY));
    }
    return chunks;
  }

  #beginChapter(text, level, page) {
    const title = text.replace(/\s+/g, " ").slice(0, maxTitleLength);
    const isOfSameChapter = this.#path.length > 0 && level > this.#path[0].level;
    this.#path = [...this.#path.filter((chapter) => chapter.level < level), { level, title }];
    if (isOfSameChapter && this.#pieces.length > 0 && this.#length < minChapterLength) {
      this.#addText(text, page);
      return [];
    }
    // A heading of a higher level directly above is already in the breadcrumb.
    if (this.#lastHeading?.level !== undefined && this.#lastHeading.level < level)
      this.#lastHeading = undefined;
    const chunks = this.end();
    this.#lastHeading = { text, level, page };
    this.#head = { title, breadcrumb: this.#path.map((chapter) => chapter.title).join(" › "), part: 1 };
    return chunks;
  }

  #addText(text, page) {
    for (const piece of cutText(text)) {
      this.#pieces.push({ text: piece, page });
      this.#length += piece.length;
    }
  }

  /** Removes the next chunk from the pieces, with about `chunkLength` characters. */
  #take(chunkLength) {
    let count = 0;
    let length = 0;
    for (const { text } of this.#pieces) {
      if (count > 0 && length + text.length > chunkLength * 1.1) break;
      count += 1;
      length += text.length;
    }
    this.#length -= length;
    const chunkPieces = this.#pieces.splice(0, count);
    const pages = chunkPieces.flatMap(({ page }) => page ?? []);
    const content = chunkPieces.map(({ text }) => text).join("\n\n");
    const { title, breadcrumb, part } = this.#head;
    this.#head = { title, breadcrumb, part: part + 1 };
    return {
      title: title ? `${title}${part > 1 ? ` (${part})` : ""}` : content.split("\n")[0].slice(0, 40),
      breadcrumb,
      pageStart: pages[0] ?? 0,
      pageEnd: pages.at(-1) ?? 0,
      content,
      pruned: pruneReason(title, content),
    };
  }
}

/** Splits a long paragraph at the ends of sentences, or anywhere if there are none. */
function cutText(text) {
  if (text.length <= targetLength) return [text];
  const sentences = text.match(/[^。！？!?\n]{1,600}?(?:[。！？!?\n]{1,50}|\.(?=\s)|$)|[\s\S]{1,600}/g) ?? [];
  const pieces = [""];
  for (const sentence of sentences) {
    if (pieces.at(-1).length + sentence.length > targetLength) pieces.push("");
    pieces[pieces.length - 1] += sentence;
  }
  return pieces.flatMap((piece) => piece.trim() || []);
}

const listTitles =
  /^(目\s*录|目\s*次|索\s*引|参考文献|版权(页|声明|信息)?|(table of )?contents|((general|concept|subject) )?index|references|bibliography|copyright)$/i;

function pruneReason(title, content) {
  const entries = content.match(/(?:(?:\.\s{0,3}){3}|…\s{0,3})\d+/g) ?? [];
  if (entries.length >= 5 || listTitles.test(title.trim())) return "contents";
  // A Chinese character counts as three letters.
  const letters = content.replace(/\s/g, "").replace(/\p{Script=Han}/gu, "abc");
  if (letters.length < 20) return "short";
  return isGarbled(content) ? "salad" : undefined;
}

/**
 * Whether the text is garbled. Some PDF files lack the table that maps glyphs to characters. The result has
 * unassigned characters, letters of a dozen scripts, or words without vowels.
 */
function isGarbled(content) {
  const count = (pattern) => content.match(pattern)?.length ?? 0;
  const signs = count(/\S/g);
  if (count(/[\p{Co}\p{Cn}\ufffd\x01-\x08\x0e-\x1f]/gu) > signs * 0.05) return true;
  const plain = content.normalize("NFD");
  const latin = plain.match(/[a-z]/gi) ?? [];
  const vowels = latin.filter((letter) => /[aeiouy]/i.test(letter));
  if (latin.length > signs / 2 && latin.length > 100 && vowels.length < latin.length * 0.2) return true;
  const rare = content.match(/(?![\p{Script=Latin}\p{Script=Han}\p{Script=Hangul}])\p{L}/gu) ?? [];
  return rare.length > signs * 0.3 && new Set(rare.map((letter) => letter.codePointAt(0) >> 7)).size > 8;
}
