import { expect, it } from "vitest";
import type { Block } from "./Chunk";
import { ChunkCutter } from "./ChunkCutter";
import { readPlainText } from "./readText";

function cut(blocks: readonly Block[]) {
  const cutter = new ChunkCutter();
  return [...blocks.flatMap((block) => cutter.add(block)), ...cutter.end()];
}

const sentence = "Roots take up water from the soil. ";
const text = (length: number) => sentence.repeat(Math.ceil(length / sentence.length)).slice(0, length);

it("splits a long chapter into chunks of equal length, without losing text", () => {
  const paragraphs = Array.from({ length: 40 }, (_, at) => ({
    text: text(300),
    page: 1 + Math.floor(at / 8),
  }));
  const chunks = cut([{ text: "Roots", level: 1 }, ...paragraphs]);
  expect(chunks.map(({ title }) => title).slice(0, 2)).toEqual(["Roots", "Roots (2)"]);
  for (const { content } of chunks) expect(content.length).toBeGreaterThan(1200);
  expect(chunks.map(({ content }) => content).join("\n\n")).toBe(
    paragraphs.map((paragraph) => paragraph.text).join("\n\n"),
  );
  expect(chunks.at(-1)).toMatchObject({ pageEnd: 5 });
});

it("splits a text without paragraphs at the ends of sentences", () => {
  const chunks = cut([{ text: text(20_000) }]);
  expect(chunks.length).toBeGreaterThan(8);
  for (const { content } of chunks.slice(0, -1)) expect(content.trim()).toMatch(/soil\.$/);
});

it("joins short chapters, and gives each chunk a breadcrumb", () => {
  const chunks = cut([
    { text: "Plants", level: 1 },
    { text: "Leaves", level: 2 },
    { text: text(100) },
    { text: "Roots", level: 2 },
    { text: text(900) },
    { text: "Animals", level: 1 },
    { text: text(60) },
  ]);
  expect(chunks.map(({ breadcrumb }) => breadcrumb)).toEqual(["Plants › Leaves", "Animals"]);
  expect(chunks[0]!.content).toContain("\n\nRoots\n\n");
});

it("keeps headings without text", () => {
  const titles = [1, 1, 2, 2, 1].map((level, at) => ({ text: `Title ${at}`, level }));
  const found = cut(titles).map(({ breadcrumb, content }) => `${breadcrumb} ${content}`);
  for (const { text } of titles) expect(found.join(" ")).toContain(text);
});

it("separates the first chapter from the table of contents before it", () => {
  const chapters = ["Chapter 1 Leaves", "Chapter 2 Roots", "Chapter 3 Stems"];
  const book = [...chapters, chapters[0], text(300)].join("\n");
  const chunks = cut([...readPlainText(new TextEncoder().encode(book))]);
  expect(chunks.at(-1)).toMatchObject({ title: "Chapter 1 Leaves", content: text(300) });
});

it("marks chunks from which nothing can be learnt", () => {
  const chunks = cut([
    { text: "目 录", level: 1 },
    { text: text(300) },
    { text: "Plants", level: 1 },
    { text: "One ..... 1\nTwo ..... 2\nThree ..... 3\nFour ..... 4\nFive ..... 5" },
    { text: "Index funds", level: 1 },
    { text: text(300) },
    { text: "Part two", level: 1 },
    { text: "Animals" },
    { text: "小结", level: 1 },
    { text: "细胞是生命的基本单位。" },
    { text: "Letters that a file does not name", level: 1 },
    { text: "(Q]\\PHV VSHHG XS UHDFWLRQV ZLWKRXW EHLQJ XVHG XS ".repeat(5) },
    { text: "孨⴬耇佭⹛䈒䢦꧎氳ꄈ{ꀼ耇ⱶ䒍⹛䈒鵮䈲縡ጀ┘逈寕縵ᄀ㱚♜꡹⛦夷┉熨ꀼ⺆鴠⺭㵽\ue000\ue123\ue00f", level: 1 },
  ]);
  const reasons = ["contents", "contents", undefined, "short", undefined, "salad", "salad"];
  expect(chunks.map(({ pruned }) => pruned)).toEqual(reasons);
});
