import { createRequire } from "node:module";
import { dirname } from "node:path";
import { Fault } from "./Fault.js";
import { levelOfChapter } from "./readText.js";

// It wants one for drawing, which nobody does here.
globalThis.DOMMatrix ??= class {};
const { getDocument, VerbosityLevel } = await import("pdfjs-dist/legacy/build/pdf.mjs");
const place = dirname(createRequire(import.meta.url).resolve("pdfjs-dist/package.json"));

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
  let before = [];
  let bodySize = 0;
  let unfinished = "";
  for (let page = 1; page <= document.numPages; page += 1) {
    const content = await document.getPage(page);
    const all = linesOf(await content.getTextContent());
    content.cleanup();
    // What stands at the edges of each page belongs to none. Left and right pages differ.
    const isEdge = (at) => at < 2 || at >= all.length - 2;
    const lines = all.filter(({ text }, at) => {
      const words = withoutNumbers(text);
      return !isEdge(at) || (words !== "" && !before.includes(words));
    });
    const edges = all.filter((_, at) => isEdge(at)).map(({ text }) => withoutNumbers(text));
    before = [...edges, ...before].slice(0, 8);
    bodySize ||= usualSize(lines);
    unfinished = yield* blocksOf(lines, {
      unfinished,
      page,
      bodySize,
      titles: chapters.get(page) ?? [],
      hasOutline: chapters.size > 0,
    });
  }
  yield { text: unfinished, page: document.numPages };
  await opening.destroy();
}

const withoutNumbers = (text) => text.replace(/[\d\s\-–—|/.·]+/g, "");

function linesOf({ items }) {
  const lines = [];
  let line;
  for (const { str, height, transform, hasEOL, width } of items) {
    const [, , , , x, y] = transform;
    if (str.trim()) {
      // A line may be written in several pieces, and several lines without an end between them.
      if (!line || Math.abs(line.y - y) > Math.max(line.size, height) * 0.6) {
        line = { text: "", size: 0, y, end: x };
        lines.push(line);
      }
      const isApart = x - line.end > height * 0.2 && !/\s$/.test(line.text);
      line.text += (isApart && line.text ? " " : "") + str;
      line.size = Math.max(line.size, height);
      line.end = x + width;
    } else if (line && str) {
      line.text += " ";
    }
    if (hasEOL) line = undefined;
  }
  return lines.map((each) => ({ ...each, text: withUsualLetters(each.text).trim() }));
}

/** Some files call 子 by the number of the radical that looks like it, and write fi as one letter. */
const withUsualLetters = (text) =>
  text.replace(/[\u2e80-\u2fdf\uf900-\ufaff\ufb00-\ufb06]/g, (letter) => letter.normalize("NFKC"));

/** That of most letters. */
function usualSize(lines) {
  const letters = new Map();
  for (const { text, size } of lines) {
    const rounded = Math.round(size * 2) / 2;
    letters.set(rounded, (letters.get(rounded) ?? 0) + text.length);
  }
  return [...letters].sort(([, one], [, other]) => other - one)[0]?.[0] ?? 0;
}

const plain = (text) => text.replace(/\s+/g, "").toLowerCase();

/** Gives back a sentence that goes on over the page. */
function* blocksOf(lines, { unfinished, page, bodySize, titles, hasOutline }) {
  const found = new Set();
  let paragraph = unfinished;
  let last;
  const levelOf = ({ text, size }) => {
    const title = titles.find((each) => !found.has(each) && plain(each.title) === plain(text));
    if (title) {
      found.add(title);
      return title.level;
    }
    if (hasOutline) return undefined;
    const share = bodySize > 0 && text.length < 80 ? size / bodySize : 1;
    return share >= 1.6 ? 1 : share >= 1.35 ? 2 : share >= 1.15 ? 3 : levelOfChapter(text);
  };
  const headings = lines.map(levelOf);
  const steps = lines.slice(1).map((line, at) => Math.abs(lines[at].y - line.y));
  const usualStep = steps.toSorted((one, other) => one - other)[Math.floor(steps.length / 2)];
  const right = Math.max(...lines.map(({ end }) => end));
  // Some are written otherwise in the list of chapters than on their page.
  for (const title of titles) if (!found.has(title)) yield { text: title.title, level: title.level, page };
  for (const [at, line] of lines.entries()) {
    const isShort = last?.end < right * 0.85 && /[.。!！?？:：]$/.test(last.text);
    const isNew = isShort || (last && Math.abs(last.y - line.y) > usualStep * 1.3);
    if (headings[at] || isNew) {
      yield { text: paragraph, page };
      paragraph = "";
    }
    if (headings[at]) yield { text: line.text, level: headings[at], page };
    else paragraph = joined(paragraph, line.text);
    last = line;
  }
  if (paragraph.length < 5000 && !/[.。!！?？:：;；"”』」)）]$/.test(paragraph)) return paragraph;
  yield { text: paragraph, page };
  return "";
}

/** Two lines as one sentence: Chinese has no blanks, and a word may have been cut. */
function joined(text, line) {
  if (/\p{L}[-\u00ad]$/u.test(text) && /^\p{Ll}/u.test(line)) return text.slice(0, -1) + line;
  const isChinese =
    /[\p{Script=Han}\u3000-\u303f\uff00-\uffef]$/u.test(text) &&
    /^[\p{Script=Han}\u3000-\u303f\uff00-\uffef]/u.test(line);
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
