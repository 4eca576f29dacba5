import { createRequire } from "node:module";
import { dirname } from "node:path";
import { Fault } from "./Fault.js";
import { levelOfChapter } from "./readText.js";
import { withUsualLetters } from "./withUsualLetters.js";

// It wants one for drawing, which nobody does here.
globalThis.DOMMatrix ??= class {};
const { getDocument, VerbosityLevel } = await import("pdfjs-dist/legacy/build/pdf.mjs");
const place = dirname(createRequire(import.meta.url).resolve("pdfjs-dist/package.json"));

// Of a damaged page it tells whoever asked for that, and then once more nobody: the thread would end with it.
process.on("unhandledRejection", () => {});

export async function* readPdf(bytes) {
  const opening = getDocument({
    data: bytes,
    // Without these, many Chinese files are read as nothing.
    cMapUrl: `${place}/cmaps/`,
    standardFontDataUrl: `${place}/standard_fonts/`,
    verbosity: VerbosityLevel.ERRORS,
    isEvalSupported: false,
  });
  const document = await opening.promise.catch((error) => {
    throw error.name === "PasswordException" ? new Fault("locked") : error;
  });
  const chapters = await readOutline(document).catch(() => new Map());
  const pages = [];
  const sizes = new Map();
  let unfinished;
  let damage;
  let readable = 0;
  for (let page = 1; page <= document.numPages; page += 1) {
    // What stands on each page shows itself on the next ones.
    while (pages.length < Math.min(page + 2, document.numPages)) {
      try {
        const content = await document.getPage(pages.length + 1);
        pages.push(linesOf(await content.getTextContent(), content.rotate));
        content.cleanup();
        readable += 1;
      } catch (error) {
        // The others may be whole.
        pages.push([]);
        damage = error;
      }
      countSizes(pages.at(-1), sizes);
    }
    const bodySize = [...sizes].sort(([, one], [, other]) => other - one)[0]?.[0] ?? 0;
    const lines = withoutEdges(pages, page - 1, bodySize);
    delete pages[page - 3];
    unfinished = yield* blocksOf(lines, {
      unfinished,
      page,
      bodySize,
      titles: chapters.get(page) ?? [],
      hasOutline: chapters.size > 0,
    });
  }
  if (damage && readable === 0) throw damage;
  if (unfinished) yield unfinished;
  await opening.destroy();
}

/** Beside each other, as in a table. */
const mostAtEdges = 50;

/** A page without the lines at its upper and lower edge that say what others say there. Left and right pages differ. */
function withoutEdges(pages, at, bodySize) {
  const heights = pages[at].map(({ y }) => y).sort((one, other) => one - other);
  const isInner = ({ y }) => y > heights[1] && y < heights.at(-2);
  // Each is held against all lines of four pages. Thousands would take minutes, and nobody prints them.
  if (pages[at].filter((line) => !isInner(line)).length > mostAtEdges) return pages[at];
  return pages[at].filter((line) => {
    if (isInner(line)) return true;
    const isTitle = line.y >= heights.at(-2) && line.size > bodySize * 1.1;
    // Slides that go on say things again: those stay where they come first.
    const isKnown = (other, step) => (other.text === line.text ? step < 0 : !isTitle);
    return ![-2, -1, 1, 2].some((step) =>
      pages[at + step]?.some((other) => isSameLine(line, other, step) && isKnown(other, step)),
    );
  });
}

/** Numbers may count up with the pages. */
function isSameLine(line, other, step) {
  const numbers = other.text.match(/\d+/g) ?? [];
  return (
    Math.abs(line.y - other.y) < 2 &&
    Math.abs(line.size - other.size) < 0.5 &&
    line.text.replace(/\d+/g, "0") === other.text.replace(/\d+/g, "0") &&
    (line.text.match(/\d+/g) ?? []).every(
      (number, at) => number === numbers[at] || numbers[at] - number === step,
    )
  );
}

/** Between two words, as a share of their size. What stands further apart stands in two cells. */
const widestBlank = 0.9;

/** Where a point is seen. Slides are often printed on a page that lies on its side. */
const seenAt = (x, y, rotate) => ({ 90: [y, -x], 180: [-x, -y], 270: [-y, x] })[rotate] ?? [x, y];

/**
 * `isWhole` marks rows of tables and lines of program code, which do not go on in the next one, and `isTurned` what runs up
 * or down the page.
 */
function linesOf({ items, styles }, rotate) {
  const lines = [];
  let line;
  for (const { str, transform, hasEOL, width, fontName } of items) {
    const [along, rise, across, up] = transform;
    const [x, y] = seenAt(transform[4], transform[5], rotate);
    // The height of an upright line is its length.
    const size = Math.hypot(across, up);
    if (str.trim()) {
      // A line may be written in several pieces, and several lines without an end between them.
      if (!line || Math.abs(line.y - y) > Math.max(line.size, size) * 0.6) {
        const isTyped = styles[fontName]?.fontFamily === "monospace" && !/\p{Script=Han}/u.test(str);
        const [ahead, aside] = seenAt(along, rise, rotate);
        line = {
          text: "",
          size: 0,
          x,
          y,
          end: x,
          lastPiece: { x, y },
          isWhole: isTyped,
          isTurned: Math.abs(aside) > Math.abs(ahead),
          letter: isTyped ? width / str.length : 0,
        };
        lines.push(line);
      }
      addPiece(line, { str, x, y, size, width });
    } else if (line && str) {
      line.text += " ";
      if (width > line.size * widestBlank) line.isWhole = true;
    }
    if (hasEOL) line = undefined;
  }
  return lines.map((each) => ({ ...each, text: withUsualLetters(each.text).trim() }));
}

function addPiece(line, { str, x, y, size, width }) {
  const { text, end, lastPiece } = line;
  // Arabic goes on at the left.
  const gap = Math.max(x - end, lastPiece.x - x - width);
  if (text && gap > size * widestBlank) line.isWhole = true;
  if (text && gap > size * 0.2 && !/\s$/.test(text)) line.text += " ";
  // Bold letters may be drawn several times, a hair apart.
  const overlap = Math.abs(lastPiece.y - y) < size * 0.15 ? (end - x) / width : 0;
  const again = Math.max(0, Math.round(overlap * str.length));
  const isAgain = again <= str.length && text.endsWith(str.slice(0, again));
  line.text += isAgain ? str.slice(again) : str;
  line.size = Math.max(line.size, size);
  line.end = x + width;
  line.lastPiece = { x, y };
}

/** Adds how many letters have each size. Most are those of the text itself. */
function countSizes(lines, sizes) {
  for (const { text, size } of lines) {
    const rounded = Math.round(size * 2) / 2;
    sizes.set(rounded, (sizes.get(rounded) ?? 0) + text.length);
  }
}

/** Lists of chapters often leave out their numbers. */
const plain = (text) => text.replace(/^[\d.\s]+(?=\p{L})|\s+/gu, "").toLowerCase();

/** Gives back a sentence that goes on over the page. */
function* blocksOf(lines, { unfinished, page, bodySize, titles, hasOutline }) {
  const found = new Set();
  let paragraph = unfinished ?? { text: "", page };
  let last;
  const levelOf = ({ text, size, isTurned }) => {
    const title = titles.find((each) => !found.has(each) && plain(each.title) === plain(text));
    if (title) {
      found.add(title);
      return title.level;
    }
    if (hasOutline || isTurned) return undefined;
    // The signs of a formula may be as large as a title.
    const isTitle = text.length < 80 && /\p{L}{3}|\p{Script=Han}/u.test(text);
    const share = bodySize > 0 && isTitle ? size / bodySize : 1;
    return share >= 1.6 ? 1 : share >= 1.35 ? 2 : share >= 1.15 ? 3 : levelOfChapter(text);
  };
  const headings = lines.map(levelOf);
  const steps = lines.slice(1).map((line, at) => Math.abs(lines[at].y - line.y));
  const usualStep = steps.toSorted((one, other) => one - other)[Math.floor(steps.length / 2)];
  const right = Math.max(...lines.map(({ end }) => end));
  const left = Math.min(...lines.flatMap(({ x, letter }) => (letter ? x : [])));
  // Some are written otherwise in the list of chapters than on their page.
  for (const title of titles) {
    if (found.has(title)) continue;
    yield paragraph;
    paragraph = { text: "", page };
    yield { text: title.title, level: title.level, page };
  }
  for (const [at, line] of lines.entries()) {
    if (line.isWhole && last?.isWhole && !headings[at] && paragraph.text) {
      const indent = line.letter && " ".repeat(Math.round((line.x - left) / line.letter));
      const isApart = line.letter && last.y - line.y > line.size * 1.8;
      paragraph.text += `${isApart ? "\n\n" : "\n"}${indent || ""}${line.text}`;
      last = line;
      continue;
    }
    const isShort = last?.end < right * 0.85 && /[.。!！?？:：]$/.test(last.text);
    const isNew = isShort || (last && Math.abs(last.y - line.y) > usualStep * 1.3);
    if (headings[at] || isNew || line.isWhole || last?.isWhole) {
      yield paragraph;
      paragraph = { text: "", page };
    }
    if (headings[at]) yield { text: line.text, level: headings[at], page };
    else paragraph.text = joined(paragraph.text, line.text);
    last = line;
  }
  const { text } = paragraph;
  // A slide has a few lines, none of which is the widest that fits.
  const isFull = lines.length > 5 && last.end > right * 0.85 && !last.isWhole;
  const goesOn = isFull && !/[.。!！?？:：;；"”』」)）]$/.test(text);
  if (text && text.length < 5000 && goesOn) return paragraph;
  yield paragraph;
}

/** Two lines as one sentence: Chinese and Japanese have no blanks, and a word may have been cut. */
function joined(text, line) {
  const end = text.slice(-2);
  if (/\p{L}[-\u00ad]$/u.test(end) && /^\p{Ll}/u.test(line)) return text.slice(0, -1) + line;
  const isChinese =
    /[\p{Script=Han}\u3000-\u30ff\uff00-\uffef]$/u.test(end) &&
    /^[\p{Script=Han}\u3000-\u30ff\uff00-\uffef]/u.test(line);
  return text + (text && !isChinese ? " " : "") + line;
}

/** Page → the chapters that begin there. */
async function readOutline(document) {
  const chapters = new Map();
  async function read(items, level) {
    for (const { title, dest, items: inner } of items ?? []) {
      const target = typeof dest === "string" ? await document.getDestination(dest) : dest;
      if (target?.[0] && title.trim()) {
        const page = (typeof target[0] === "number" ? target[0] : await document.getPageIndex(target[0])) + 1;
        chapters.set(page, [...(chapters.get(page) ?? []), { title: title.trim(), level }]);
      }
      if (level < 4) await read(inner, level + 1);
    }
  }
  await read(await document.getOutline(), 1);
  return chapters;
}
