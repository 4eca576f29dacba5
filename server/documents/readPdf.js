import { createRequire } from "node:module";
import { dirname } from "node:path";
import { DocumentError } from "./DocumentError.js";
import { normalizeLetters } from "./normalizeLetters.js";
import { levelOfChapter } from "./readText.js";

// pdf.js needs this class only for drawing, which is not used here.
globalThis.DOMMatrix ??= class {};
const { getDocument, VerbosityLevel } = await import("pdfjs-dist/legacy/build/pdf.mjs");
const packageFolder = dirname(createRequire(import.meta.url).resolve("pdfjs-dist/package.json"));

// After the error of a damaged page, pdf.js also leaves a rejected promise behind. That would end the thread.
process.on("unhandledRejection", () => {});

export async function* readPdf(bytes) {
  const opening = getDocument({
    data: bytes,
    // Without these, many Chinese files have no text.
    cMapUrl: `${packageFolder}/cmaps/`,
    standardFontDataUrl: `${packageFolder}/standard_fonts/`,
    verbosity: VerbosityLevel.ERRORS,
    isEvalSupported: false,
  });
  const document = await opening.promise.catch((error) => {
    throw error.name === "PasswordException" ? new DocumentError("locked") : error;
  });
  const chapters = await readOutline(document).catch(() => new Map());
  const pages = [];
  const sizes = new Map();
  let continuedParagraph;
  let pageError;
  let readablePages = 0;
  for (let page = 1; page <= document.numPages; page += 1) {
    // Reads two pages ahead, to recognize lines that are on every page.
    while (pages.length < Math.min(page + 2, document.numPages)) {
      try {
        const content = await document.getPage(pages.length + 1);
        pages.push(linesOf(await content.getTextContent(), content.rotate));
        content.cleanup();
        readablePages += 1;
      } catch (error) {
        // The other pages may be undamaged.
        pages.push([]);
        pageError = error;
      }
      countSizes(pages.at(-1), pages.slice(-3, -1).flat(), sizes);
    }
    const bodySize = [...sizes].sort(([, one], [, other]) => other - one)[0]?.[0] ?? 0;
    const lines = withoutEdges(pages, page - 1, bodySize);
    delete pages[page - 3];
    continuedParagraph = yield* blocksOf(lines, {
      continuedParagraph,
      page,
      bodySize,
      titles: chapters.get(page) ?? [],
      hasOutline: chapters.size > 0,
    });
  }
  if (pageError && readablePages === 0) throw pageError;
  if (continuedParagraph) yield continuedParagraph;
  await opening.destroy();
}

/** Lines at the top or bottom edge of a page. More of them are a table. */
const maxEdgeLines = 50;

/**
 * Removes headers and footers: lines at the top or bottom edge that neighbouring pages have as well. Compares
 * four pages, because left and right pages differ.
 */
function withoutEdges(pages, at, bodySize) {
  const heights = pages[at].map(({ y }) => y).sort((one, other) => one - other);
  const isInner = ({ y }) => y > heights[1] && y < heights.at(-2);
  // Each line is compared with all lines of four pages: thousands of them would take minutes.
  if (pages[at].filter((line) => !isInner(line)).length > maxEdgeLines) return pages[at];
  return pages[at].filter((line) => {
    if (isInner(line)) return true;
    const isTitle = line.y >= heights.at(-2) && line.size > bodySize * 1.1;
    // Slides repeat their title when they continue. The first one is kept.
    const isKnown = (other, step) => (other.text === line.text ? step < 0 : !isTitle);
    return ![-2, -1, 1, 2].some((step) =>
      pages[at + step]?.some((other) => isSameLine(line, other, step) && isKnown(other, step)),
    );
  });
}

/** Whether a line is the same on another page. Page numbers may differ by the distance. */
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

/** The widest space between two words, relative to the font size. A wider one separates table cells. */
const maxWordSpace = 0.9;

/** Applies the rotation of a page: slides are often printed on a rotated page. */
const rotatePoint = (x, y, rotate) => ({ 90: [y, -x], 180: [-x, -y], 270: [-y, x] })[rotate] ?? [x, y];

/**
 * Joins the pieces of text to lines. `isWhole` marks table rows and lines of code, which do not continue on
 * the next line, and `isTurned` marks vertical text.
 */
function linesOf({ items, styles }, rotate) {
  const lines = [];
  let line;
  for (const { str, transform, hasEOL, width, fontName } of items) {
    const [along, rise, across, up] = transform;
    const [x, y] = rotatePoint(transform[4], transform[5], rotate);
    // For vertical text, the height of a piece is its length, so the size comes from the transformation.
    const size = Math.hypot(across, up);
    if (str.trim()) {
      // A line may consist of several pieces, and `hasEOL` may be missing between lines.
      if (!line || Math.abs(line.y - y) > Math.max(line.size, size) * 0.6) {
        const isTyped = styles[fontName]?.fontFamily === "monospace" && !/\p{Script=Han}/u.test(str);
        const [ahead, aside] = rotatePoint(along, rise, rotate);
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
      if (width > line.size * maxWordSpace) line.isWhole = true;
    }
    if (hasEOL) line = undefined;
  }
  return lines.map((each) => ({ ...each, text: normalizeLetters(each.text).trim() }));
}

function addPiece(line, { str, x, y, size, width }) {
  const { text, end, lastPiece } = line;
  // Arabic continues to the left.
  const gap = Math.max(x - end, lastPiece.x - x - width);
  if (text && gap > size * maxWordSpace) line.isWhole = true;
  if (text && gap > size * 0.2 && !/\s$/.test(text)) line.text += " ";
  // Some files draw bold letters several times, with a tiny offset.
  const overlap = Math.abs(lastPiece.y - y) < size * 0.15 ? (end - x) / width : 0;
  const repeatedLength = Math.max(0, Math.round(overlap * str.length));
  const isRepeated = repeatedLength <= str.length && text.endsWith(str.slice(0, repeatedLength));
  line.text += isRepeated ? str.slice(repeatedLength) : str;
  line.size = Math.max(line.size, size);
  line.end = x + width;
  line.lastPiece = { x, y };
}

/**
 * Counts the letters of each font size. The most frequent size is that of the body text. Skips lines that are also
 * on the previous pages: the footers of slides may have more letters than the rest of them.
 */
function countSizes(lines, previousLines, sizes) {
  const withoutNumbers = (text) => text.replace(/\d+/g, "0");
  const previousTexts = new Set(previousLines.map(({ text }) => withoutNumbers(text)));
  for (const { text, size } of lines) {
    if (previousTexts.has(withoutNumbers(text))) continue;
    const rounded = Math.round(size * 2) / 2;
    sizes.set(rounded, (sizes.get(rounded) ?? 0) + text.length);
  }
}

/** Removes chapter numbers, which outlines often omit. */
const plain = (text) => text.replace(/^[\d.\s]+(?=\p{L})|\s+/gu, "").toLowerCase();

/** Returns the level of each line that is a heading, and the titles of the outline that no line has. */
function findHeadings(lines, { titles, hasOutline, bodySize }) {
  const missingTitles = new Set(titles);
  const levels = lines.map((line) => {
    const title = [...missingTitles].find((each) => plain(each.title) === plain(line.text));
    missingTitles.delete(title);
    return title ? title.level : hasOutline ? undefined : levelOfLine(line, bodySize);
  });
  return { levels, missingTitles };
}

/** Recognizes a heading by its font size, or by its words, such as "Chapter 1". */
function levelOfLine({ text, size, isTurned }, bodySize) {
  if (isTurned) return undefined;
  // The symbols of a formula may be as large as a heading.
  const isTitle = text.length < 80 && /\p{L}{3}|\p{Script=Han}/u.test(text);
  const share = bodySize > 0 && isTitle ? size / bodySize : 1;
  return share >= 1.6 ? 1 : share >= 1.35 ? 2 : share >= 1.15 ? 3 : levelOfChapter(text);
}

/** Returns a row of a table or a line of code, with the empty line and the indentation before it. */
function rowText(line, { previousLine, left }) {
  if (!line.letter) return `\n${line.text}`;
  const isApart = previousLine.y - line.y > line.size * 1.8;
  const indent = " ".repeat(Math.round((line.x - left) / line.letter));
  return `${isApart ? "\n\n" : "\n"}${indent}${line.text}`;
}

/** Yields the paragraphs and headings of a page. Returns a paragraph that continues on the next page. */
function* blocksOf(lines, { continuedParagraph, page, ...document }) {
  const { levels, missingTitles } = findHeadings(lines, document);
  const steps = lines.slice(1).map((line, at) => Math.abs(lines[at].y - line.y));
  const medianStep = steps.toSorted((one, other) => one - other)[Math.floor(steps.length / 2)];
  const right = Math.max(...lines.map(({ end }) => end));
  const left = Math.min(...lines.flatMap(({ x, letter }) => (letter ? x : [])));
  let paragraph = continuedParagraph ?? { text: "", page };
  let previousLine;
  // Some headings differ between the outline and the page.
  for (const { title, level } of missingTitles) {
    yield paragraph;
    paragraph = { text: "", page };
    yield { text: title, level, page };
  }
  for (const [at, line] of lines.entries()) {
    const level = levels[at];
    const isNextRow = line.isWhole && previousLine?.isWhole && !level && paragraph.text;
    const isShort = previousLine?.end < right * 0.85 && /[.。!！?？:：]$/.test(previousLine.text);
    const isApart = previousLine && Math.abs(previousLine.y - line.y) > medianStep * 1.3;
    if (!isNextRow && (level || isShort || isApart || line.isWhole || previousLine?.isWhole)) {
      yield paragraph;
      paragraph = { text: "", page };
    }
    if (level) yield { text: line.text, level, page };
    else if (isNextRow) paragraph.text += rowText(line, { previousLine, left });
    else paragraph.text = joinLines(paragraph.text, line.text);
    previousLine = line;
  }
  const { text } = paragraph;
  // Slides have few lines, and none of them is full.
  const isFull = lines.length > 5 && previousLine.end > right * 0.85 && !previousLine.isWhole;
  const isContinued = isFull && !/[.。!！?？:：;；"”』」)）]$/.test(text);
  if (text && text.length < 5000 && isContinued) return paragraph;
  yield paragraph;
}

/** Joins two lines: without a space in Chinese and Japanese, and without the hyphen of a divided word. */
function joinLines(text, line) {
  const end = text.slice(-2);
  if (/\p{L}[-\u00ad]$/u.test(end) && /^\p{Ll}/u.test(line)) return text.slice(0, -1) + line;
  const isChinese =
    /[\p{Script=Han}\u3000-\u30ff\uff00-\uffef]$/u.test(end) &&
    /^[\p{Script=Han}\u3000-\u30ff\uff00-\uffef]/u.test(line);
  return text + (text && !isChinese ? " " : "") + line;
}

/** The chapters of the outline, by the page on which they begin. */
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
