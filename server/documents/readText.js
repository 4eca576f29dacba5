/** Falls back to GB 18030, the encoding of many older Chinese texts. */
function decode(bytes) {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder("gb18030").decode(bytes);
  }
}

const linesOf = (bytes) => decode(bytes).split(/\r\n|\r|\n/);

const chapter =
  /^\s*(?:第\s*[〇零一二三四五六七八九十百千\d]+\s*([章回卷部篇节])|(chapter|part)\s+[\divxlc]+\b)/i;

/** "Chapter 1 ..... 3" is an entry in a table of contents. As a heading, it would hide the real chapter. */
const listEntry = /(?:(?:\.\s{0,3}){3}|…\s{0,3})\d+\s*$/;

/** The level of a line that begins a chapter, or `undefined` for other lines. */
export function levelOfChapter(line) {
  if (line.trim().length > 60 || listEntry.test(line)) return undefined;
  const [, sign, word] = chapter.exec(line) ?? [];
  if (!sign && !word) return undefined;
  if (/[卷部篇]/.test(sign) || /part/i.test(word)) return 1;
  return sign === "节" ? 3 : 2;
}

export function* readPlainText(bytes) {
  const lines = linesOf(bytes).filter((line) => line.trim());
  for (const [at, text] of lines.entries()) {
    const level = levelOfChapter(text);
    // Chapter titles in a row, without text between them, are a table of contents, too.
    yield { text, level: level === levelOfChapter(lines[at + 1] ?? "") ? undefined : level };
  }
}

/** In characters. Longer lines are text that begins with `#`. */
const maxHeadingLength = 300;

export function* readMarkdown(bytes) {
  let paragraph = [];
  let isCode = false;
  const lines = linesOf(bytes);
  const headEnd =
    lines[0]?.trim() === "---" ? lines.findIndex((line, at) => at > 0 && /^---\s*$/.test(line)) : -1;
  for (const line of lines.slice(headEnd + 1)) {
    if (/^\s*(```|~~~)/.test(line)) isCode = !isCode;
    const isShort = line.length <= maxHeadingLength;
    const [, signs, title] = (!isCode && isShort && /^(#{1,6})\s+(.*?)\s*#*$/.exec(line)) || [];
    const isEnd = signs || (!isCode && !line.trim());
    if (!isEnd) {
      paragraph.push(line);
      continue;
    }
    yield { text: paragraph.join("\n") };
    paragraph = [];
    if (signs) yield { text: title, level: signs.length };
  }
  yield { text: paragraph.join("\n") };
}
