/** In characters: what makes half a dozen cards. */
const usualLength = 1800;
/** Chapters below that are read together with the next one. */
const shortChapter = 200;
const longestTitle = 80;

/**
 * Cuts a document along its chapters, while it is still being read. Long chapters give several chunks of one size. It runs
 * in the document's own thread: no text of a stranger's holds up anybody else.
 */
export class ChunkCutter {
  #path = [];
  #pieces = [];
  /** Of all pieces together. */
  #length = 0;
  #head = { title: "", breadcrumb: "", part: 1 };
  /** The last title, as long as no text followed it. */
  #alone;

  /**
   * @param {import("./Chunk").Block} block
   * @returns {import("./Chunk").Chunk[]}
   */
  add({ text, level, page }) {
    const alone = this.#alone;
    if (level !== undefined && level !== alone?.level) return this.#beginChapter(text, level, page);
    if (level === undefined) this.#alone = undefined;
    else if (alone && this.#pieces.length === 0 && alone.text.length + text.length < longestTitle) {
      // A title may have two lines.
      this.#alone = undefined;
      return this.#beginChapter(`${alone.text} ${text}`, level, page);
    }
    // Large letters are not always titles: more of them are a text.
    this.#keep(text, page);
    const chunks = [];
    // So much is left that the rest still makes whole chunks.
    while (this.#length > 4 * usualLength) chunks.push(this.#take(usualLength));
    return chunks;
  }

  /**
   * What is left.
   *
   * @returns {import("./Chunk").Chunk[]}
   */
  end() {
    if (this.#alone && this.#pieces.length === 0) this.#keep(this.#alone.text, this.#alone.page);
    this.#alone = undefined;
    const chunks = [];
    let count = Math.max(1, Math.round(this.#length / usualLength));
    for (; this.#pieces.length > 0; count -= 1) {
      chunks.push(this.#take(count > 1 ? this.#length / count : Number.POSITIVE_INFINITY));
    }
    return chunks;
  }

  #beginChapter(text, level, page) {
    const title = text.replace(/\s+/g, " ").slice(0, longestTitle);
    const isOfSameChapter = this.#path.length > 0 && level > this.#path[0].level;
    this.#path = [...this.#path.filter((chapter) => chapter.level < level), { level, title }];
    if (isOfSameChapter && this.#pieces.length > 0 && this.#length < shortChapter) {
      this.#keep(text, page);
      return [];
    }
    // The titles above stay in sight.
    if (this.#alone?.level !== undefined && this.#alone.level < level) this.#alone = undefined;
    const chunks = this.end();
    this.#alone = { text, level, page };
    this.#head = { title, breadcrumb: this.#path.map((chapter) => chapter.title).join(" › "), part: 1 };
    return chunks;
  }

  #keep(text, page) {
    for (const piece of cutText(text)) {
      this.#pieces.push({ text: piece, page });
      this.#length += piece.length;
    }
  }

  /** The next chunk, of about this length. */
  #take(wanted) {
    let count = 0;
    let length = 0;
    for (const { text } of this.#pieces) {
      if (count > 0 && length + text.length > wanted * 1.1) break;
      count += 1;
      length += text.length;
    }
    this.#length -= length;
    const taken = this.#pieces.splice(0, count);
    const pages = taken.flatMap(({ page }) => page ?? []);
    const content = taken.map(({ text }) => text).join("\n\n");
    const { title, breadcrumb, part } = this.#head;
    this.#head = { title, breadcrumb, part: part + 1 };
    return {
      title: title ? `${title}${part > 1 ? ` (${part})` : ""}` : content.split("\n")[0].slice(0, 40),
      breadcrumb,
      pageStart: pages[0] ?? 0,
      pageEnd: pages.at(-1) ?? 0,
      content,
      pruned: prunedAs(title, content),
    };
  }
}

/** A long paragraph ends where a sentence does, or at least somewhere. */
function cutText(text) {
  if (text.length <= usualLength) return [text];
  const sentences = text.match(/[^。！？!?\n]{1,600}?(?:[。！？!?\n]{1,50}|\.(?=\s)|$)|[\s\S]{1,600}/g) ?? [];
  const pieces = [""];
  for (const sentence of sentences) {
    if (pieces.at(-1).length + sentence.length > usualLength) pieces.push("");
    pieces[pieces.length - 1] += sentence;
  }
  return pieces.flatMap((piece) => piece.trim() || []);
}

const listTitles =
  /^(目\s*录|目\s*次|索\s*引|参考文献|版权(页|声明|信息)?|(table of )?contents|((general|concept|subject) )?index|references|bibliography|copyright)$/i;

function prunedAs(title, content) {
  const entries = content.match(/(?:(?:\.\s{0,3}){3}|…\s{0,3})\d+/g) ?? [];
  if (entries.length >= 5 || listTitles.test(title.trim())) return "contents";
  // A Chinese character says as much as three letters.
  const letters = content.replace(/\s/g, "").replace(/\p{Script=Han}/gu, "abc");
  if (letters.length < 20) return "short";
  return isSalad(content) ? "salad" : undefined;
}

/**
 * Some PDF files do not say which letters their signs are. What comes out are signs that no text has, letters of a dozen
 * scripts at once, or words without vowels.
 */
function isSalad(content) {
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
