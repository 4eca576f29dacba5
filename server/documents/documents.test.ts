import { deflateSync } from "node:zlib";
import { TextReader, Uint8ArrayWriter, ZipWriter } from "@zip.js/zip.js";
import { sql } from "kysely";
import { describe, expect, it } from "vitest";
import { login, register } from "../../src/core/net/contract/account";
import * as contract from "../../src/core/net/contract/documents";
import { documentCodes } from "../../src/core/net/contract/documents";
import { apiBase, apiCodes, pathFor } from "../../src/core/net/contract/endpoint";
import { openTestServer, type TestServer } from "../openTestServer";
import type { Chunk } from "./Chunk";
import { DocumentReader } from "./DocumentReader";
import { documents } from "./documents";

async function signIn(server: TestServer, username: string) {
  const person = { username, password: "secret1" };
  const device = { device_id: "1", device_name: "1", os_type: "android" };
  await server.request(register, { ...person, re_password: "secret1", ...device });
  const { accessToken: as } = (await server.request(login, person)).data;
  const headers = { Authorization: `Bearer ${as}`, "Accept-Language": "en" };
  return {
    as,
    async upload(name: string, content: string | Uint8Array<ArrayBuffer>) {
      const body = new FormData();
      body.append("file", new File([content], name));
      const path = apiBase + contract.uploadDocument.path;
      const response = await server.http.request(path, { method: "POST", body, headers });
      return (await response.json()) as { code: number; data: { id: number } };
    },
    /** All events of the stream. */
    async follow(id: number) {
      const path = apiBase + pathFor(contract.followDocument, { id });
      const text = await (await server.http.request(path, { headers })).text();
      return text.split("\n\n").flatMap((event) => {
        const [, name, data] = /^event: (\w+)\ndata: (.*)$/.exec(event) ?? [];
        return data ? { name, ...JSON.parse(data) } : [];
      });
    },
  };
}

async function openLibrary() {
  const server = await openTestServer();
  return { server, anna: await signIn(server, "anna") };
}

async function zipOf(members: Readonly<Record<string, string>>) {
  const zip = new ZipWriter(new Uint8ArrayWriter());
  for (const [name, text] of Object.entries(members)) await zip.add(name, new TextReader(text));
  return new Uint8Array(await zip.close());
}

const word = (paragraphs: readonly (readonly [style: string, text: string])[]) =>
  zipOf({
    "[Content_Types].xml": `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
      <Default Extension="xml" ContentType="application/xml"/></Types>`,
    "_rels/.rels": `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="1"
      Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
    "word/document.xml": `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body>${paragraphs
      .map(
        ([style, text]) =>
          `<w:p><w:pPr><w:pStyle w:val="${style}"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`,
      )
      .join("")}</w:body></w:document>`,
    "word/styles.xml": `<w:styles xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main">
      <w:style w:type="paragraph" w:styleId="H1"><w:name w:val="heading 1"/></w:style>
      <w:style w:type="paragraph" w:styleId="T1"><w:name w:val="toc 1"/></w:style></w:styles>`,
  });

const book = (pages: Readonly<Record<string, string>>, more = "") =>
  zipOf({
    "META-INF/container.xml":
      '<container><rootfiles><rootfile full-path="in/book.opf"/></rootfiles></container>',
    "in/book.opf": `<package><manifest>${Object.keys(pages)
      .map((name) => `<item id="${name}" href="text/${name}.xhtml"/>`)
      .join("")}</manifest><spine>${Object.keys(pages)
      .map((name) => `<itemref idref="${name}"/>`)
      .join("")}${more}</spine></package>`,
    ...Object.fromEntries(Object.entries(pages).map(([name, html]) => [`in/text/${name}.xhtml`, html])),
  });

/** Each line is its font size and its text. Lines that begin with a space are program code. */
function pdf(pages: readonly (readonly (readonly [size: number, text: string])[])[]) {
  const objects = [
    "<</Type/Catalog/Pages 2 0 R>>",
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, at) => `${4 + at * 2} 0 R`).join(" ")}]>>`,
    "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
    ...pages.flatMap((lines, at) => {
      const drawn = lines.map(
        ([size, text], line) =>
          `BT /${text.startsWith(" ") ? "C" : "F"} ${size} Tf 50 ${750 - line * 30} Td (${text}) Tj ET`,
      );
      const stream = drawn.join("\n");
      return [
        `<</Type/Page/Parent 2 0 R/MediaBox[0 0 600 800]/Resources<</Font<</F 3 0 R/C<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>/Contents ${5 + at * 2} 0 R>>`,
        `<</Length ${stream.length}>>stream\n${stream}\nendstream`,
      ];
    }),
  ];
  const body = objects.map((object, at) => `${at + 1} 0 obj\n${object}\nendobj\n`).join("");
  return new TextEncoder().encode(`%PDF-1.4\n${body}trailer<</Root 1 0 R>>\n%%EOF`);
}

const long = (about: string) => `${about} are worth a chapter of their own. `.repeat(8).trim();

describe("reads", () => {
  it.each([
    ["plants.md", async () => `# Leaves\n\n${long("Leaves")}\n\n# Roots\n\n${long("Roots")}`],
    ["plants.txt", async () => `Chapter 1 Leaves\n${long("Leaves")}\nChapter 2 Roots\n${long("Roots")}`],
    [
      "plants.docx",
      () =>
        word([
          ["H1", "Leaves"],
          ["", long("Leaves")],
          ["H1", "Roots"],
          ["", long("Roots")],
        ]),
    ],
    [
      "plants.epub",
      () =>
        book({
          one: `<html><body><h1>Leaves</h1><p>${long("Leaves")}</p></body></html>`,
          two: `<html><body><h1>Roots</h1><p>${long("Roots")}</p><script>no()</script></body></html>`,
        }),
    ],
    [
      "plants.pdf",
      async () =>
        pdf([
          ["1 Leaves", "2 Roots", "3 Stems", "4 Seeds"].map((name) => [11, `Chapter ${name} ..... 2`]),
          [[9, "A book about plants 1"], [16, "Leaves"], ...Array(8).fill([11, long("Leaves").slice(0, 50)])],
          [[9, "A book about plants 2"], [16, "Roots"], ...Array(8).fill([11, long("Roots").slice(0, 50)])],
        ]),
    ],
  ])("the chapters of %s", async (name, make) => {
    const { server, anna } = await openLibrary();
    const { id } = (await anna.upload(name, await make())).data;
    const events = await anna.follow(id);
    expect(events.at(-1)).toMatchObject({ name: "complete", status: "parsed" });
    const chunks = events.slice(0, -1).map(({ chunk }) => chunk);
    expect(chunks.slice(-2)).toMatchObject([
      { title: expect.stringContaining("Leaves"), content: expect.stringMatching(/^Leaves are worth/) },
      { title: expect.stringContaining("Roots"), content: expect.stringMatching(/^Roots are worth/) },
    ]);
    expect(chunks.at(-1).content).not.toMatch(/no\(\)|A book about/);
    const document = await server.request(contract.fetchDocument, { id }, anna);
    expect(document.data).toMatchObject({ title: "plants", status: "parsed", total_chunks: chunks.length });
  });

  it("a text in an older encoding", async () => {
    const { anna } = await openLibrary();
    // "叶子是绿色的。" twice, in GB 18030.
    const bytes = Uint8Array.from(Buffer.from("d2b6d7d3cac7c2ccc9abb5c4a1a3".repeat(2), "hex"));
    const [first] = await anna.follow((await anna.upload("old.txt", bytes)).data.id);
    expect(first.chunk.content).toBe("叶子是绿色的。叶子是绿色的。");
  });

  it("three hundred chapters, with pagination", async () => {
    const { server, anna } = await openLibrary();
    const text = Array.from({ length: 300 }, (_, at) => `# ${at + 1}\n\n${long("Leaves")}`).join("\n\n");
    const { id } = (await anna.upload("long.md", text)).data;
    const events = await anna.follow(id);
    expect(events.slice(0, -1).map(({ chunk }) => chunk.index)).toEqual([...Array(300).keys()]);
    const { data } = await server.request(
      contract.fetchDocumentChunks,
      { id, page: 15, page_size: 20 },
      anna,
    );
    expect(data).toMatchObject({ total: 300, page: 15, size: 20 });
    expect(data.items!.map(({ title, content }) => `${title}${content}`)).toEqual(
      Array.from({ length: 20 }, (_, at) => `${281 + at}`),
    );
    const whole = await server.request(contract.fetchDocumentChunk, { id: data.items![0]!.id! }, anna);
    expect(whole.data.content).toMatch(/^Leaves/);
  });
});

it.each(['"∑"/>', '"∑" />'])("reads the operator of a formula that is written as %s", async (sign) => {
  const formula = `<m:nary><m:naryPr><m:chr m:val=${sign}</m:naryPr></m:nary><m:r><m:t>x</m:t></m:r>`;
  const found = await textOf(await word([["", `The sum </w:t></w:r>${formula}<w:r><w:t>`]]), "docx");
  expect(found).toBe("The sum ∑x");
});

it("omits the table of contents that Word generates", async () => {
  const paragraphs = [["T1", "Leaves 3"] as const, ["", "They are green."] as const];
  expect(await textOf(await word(paragraphs), "docx")).toBe("They are green.");
});

it.each([
  ["omits page numbers", ["Plants 7", "Plants 8", "Plants 9"], false],
  ["keeps the last row of a table", ["Oak 7 m", "Oak 31 m", "Oak 12 m"], true],
])("%s", async (_what, last, isKept) => {
  const bytes = pdf(last.map((line) => [...Array(5).fill([11, long("Leaves").slice(0, 50)]), [11, line]]));
  const found = await textOf(bytes);
  expect(last.map((line) => found.includes(line))).toEqual(last.map(() => isKept));
});

it("separates the points on slides from their titles, even if the footers are longer", async () => {
  const points = ["Leaves take in light", "Roots take in water", "Stems carry both"];
  const footer = "Introduction to the biology of plants, spring term";
  const slides = points.map((point, at) => [
    [40, `Part ${at}`] as const,
    [28, point] as const,
    [12, `${footer} ${at}`] as const,
  ]);
  expect(await textOf(pdf(slides))).toBe(points.join("\n\n"));
});

async function textOf(bytes: Uint8Array<ArrayBuffer>, ext = "pdf") {
  const found: string[] = [];
  const onChunks = async (chunks: readonly Chunk[]) =>
    void found.push(...chunks.map(({ content }) => content));
  const { signal } = new AbortController();
  const fault = await new DocumentReader().read({ bytes, ext }, { onChunks, signal });
  expect(fault).toBeUndefined();
  return found.join("\n\n");
}

it("keeps the lines of program code, and the pages after a damaged one", async () => {
  const lines = (text: string) => Array(7).fill([11, long(text).slice(0, 50)]);
  const code = [" if s > 0:", " print(s)"].map((line) => [11, line] as const);
  const bytes = pdf([[...lines("Leaves"), ...code, ...lines("Roots")], lines("Stems"), lines("Seeds")]);
  const text = Buffer.from(bytes).toString("latin1").replace("8 0 R]", "99 0 R]");
  const found = await textOf(new Uint8Array(Buffer.from(text, "latin1")));
  expect(found).toMatch(/if s > 0:\s*\n\s*print\(s\)\n/);
  expect(found).toContain("Stems");
});

describe("is not held up by", () => {
  const text = (content: string) => new TextEncoder().encode(content);
  const page = "<html><body><h1>Leaves</h1><p>They are green, most of the year.</p></body></html>";
  it.each([
    ["a heading of dots", "md", async () => text(`# ${".".repeat(500_000)}`)],
    ["a heading of spaces", "md", async () => text(`# a${" ".repeat(500_000)}b`)],
    ["a paragraph of dots", "txt", async () => text(". ".repeat(500_000))],
    ["an unclosed tag", "epub", () => book({ one: page }, `<${"a".repeat(500_000)}`)],
    ["an unclosed formula", "docx", () => word([["", "<m:t ".repeat(200_000)]])],
  ])("%s", async (_what, ext, make) => {
    const reader = new DocumentReader({ memoryMb: 512, unpackedMb: 1500, ms: 10_000 });
    const { signal } = new AbortController();
    const fault = await reader.read({ bytes: await make(), ext }, { onChunks: async () => {}, signal });
    expect(fault).not.toBe("slow");
  });

  it("a book that lists one page many times, or has too many chapters", async () => {
    const { anna } = await openLibrary();
    const again = await book({ one: page }, '<itemref idref="one"/>'.repeat(5000));
    expect(await anna.follow((await anna.upload("x.epub", again)).data.id)).toHaveLength(2);
    const chapters = Array.from({ length: 10_001 }, (_, at) => `# ${at}\n\nx`).join("\n\n");
    const events = await anna.follow((await anna.upload("x.md", chapters)).data.id);
    expect(events.at(-1)).toMatchObject({ name: "error", error_msg: expect.stringContaining("too much") });
  });

  it("a learner who uploads one document after the other", async () => {
    const { anna } = await openLibrary();
    const slowText = "x\n".repeat(1_000_000);
    const uploads = [];
    for (let count = 0; count < 3; count += 1) uploads.push(await anna.upload("x.txt", slowText));
    expect(uploads.map(({ code }) => code)).toEqual([0, 0, documentCodes.busy]);
    for (const { data } of uploads.slice(0, 2))
      expect((await anna.follow(data.id)).at(-1)).toMatchObject({ name: "complete" });
  });
});

describe("explains why it cannot read", () => {
  it.each([
    ["a damaged file", "x.docx", "PK and nothing else", "damaged"],
    ["a file without text", "x.txt", "  \n ", "no text"],
  ])("%s", async (_what, name, content, message) => {
    const { anna } = await openLibrary();
    const events = await anna.follow((await anna.upload(name, content)).data.id);
    expect(events).toEqual([
      { name: "error", status: "failed", error_msg: expect.stringContaining(message) },
    ]);
  });

  it("a file of an unsupported type, before it is parsed", async () => {
    const { anna } = await openLibrary();
    for (const [name, content] of [
      ["x.exe", "MZ"],
      ["x.pdf", "MZ"],
    ] as const)
      expect((await anna.upload(name, content)).code).toBe(documentCodes.unknownKind);
  });

  it("a document whose process has crashed", async () => {
    const { server, anna } = await openLibrary();
    const { id } = (await anna.upload("x.txt", "Leaves")).data;
    await anna.follow(id);
    await server.database
      .updateTable("documents" as never)
      .set({ status: "parsing" } as never)
      .execute();
    expect((await server.request(contract.fetchDocument, { id }, anna)).data.status).toBe("parsing");
    server.clock.set("2026-03-10T09:01");
    const { data } = await server.request(contract.fetchDocument, { id }, anna);
    expect(data).toMatchObject({ status: "failed", error_msg: expect.stringContaining("interrupted") });
  });

  it("a document that takes too much time or memory, and continues with the next one", async () => {
    const bytes = () => new TextEncoder().encode(`${"x\n".repeat(3_000_000)}`);
    const onChunks = async () => {};
    const { signal } = new AbortController();
    const impatientReader = new DocumentReader({ memoryMb: 512, unpackedMb: 1500, ms: 1 });
    expect(await impatientReader.read({ bytes: bytes(), ext: "txt" }, { onChunks, signal })).toBe("slow");
    const small = new DocumentReader({ memoryMb: 16, unpackedMb: 1500, ms: 60_000 });
    const results = [bytes(), new TextEncoder().encode("x")].map((each) =>
      small.read({ bytes: each, ext: "txt" }, { onChunks, signal }),
    );
    expect(await Promise.all(results)).toEqual(["tooLarge", undefined]);
  });

  it("a document that was deleted while it waited, and frees its memory", async () => {
    const reader = new DocumentReader();
    const read = (text: string, signal: AbortSignal) =>
      reader.read({ bytes: new TextEncoder().encode(text), ext: "txt" }, { onChunks, signal });
    const onChunks = async () => {};
    const [first, second, third] = [1, 2, 3].map(() => new AbortController());
    const slow = read("x\n".repeat(3_000_000), first!.signal);
    const deleted = read("x", second!.signal);
    const next = read("xx", third!.signal);
    second!.abort();
    expect(await deleted).toBe("lost");
    expect(reader.waiting).toBe(2);
    first!.abort();
    expect(await Promise.all([slow, next])).toEqual(["lost", undefined]);
  });

  it("a small file that unpacks to a huge one", async () => {
    const drawn = deflateSync(Buffer.alloc(400_000_000, " "), { level: 1 });
    const start = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 600 800]/Contents 4 0 R>> endobj
4 0 obj <</Filter/FlateDecode/Length ${drawn.length}>>stream\n`;
    const end = "\nendstream endobj trailer<</Root 1 0 R>>\n%%EOF";
    const bytes = new Uint8Array(Buffer.concat([Buffer.from(start), drawn, Buffer.from(end)]));
    const reader = new DocumentReader({ memoryMb: 512, unpackedMb: 300, ms: 60_000 });
    const { signal } = new AbortController();
    expect(await reader.read({ bytes, ext: "pdf" }, { onChunks: async () => {}, signal })).toBe("tooLarge");
  });
});

it("shows a document only to its owner, and to nobody once it is deleted", async () => {
  const { server, anna } = await openLibrary();
  const ben = await signIn(server, "ben");
  const { id } = (await anna.upload("x.txt", long("Leaves"))).data;
  const [{ chunk }] = await anna.follow(id);
  const codes = async ({ as }: { as?: string }) => [
    (await server.request(contract.fetchDocument, { id }, { as })).code,
    (await server.request(contract.fetchDocumentChunks, { id }, { as })).code,
    (await server.request(contract.fetchDocumentChunk, { id: chunk.id }, { as })).code,
    (await server.request(contract.followDocument, { id }, { as })).code,
    (await server.request(contract.deleteDocument, { id }, { as })).code,
  ];
  expect(new Set(await codes(ben))).toEqual(new Set([apiCodes.notFound]));
  expect(new Set(await codes({}))).toEqual(new Set([apiCodes.loginExpired]));
  expect((await server.request(contract.deleteDocument, { id }, anna)).code).toBe(0);
  expect(new Set(await codes(anna))).toEqual(new Set([apiCodes.notFound]));
});

it("deletes documents after seven days", async () => {
  const { server, anna } = await openLibrary();
  await anna.follow((await anna.upload("x.txt", "Leaves")).data.id);
  const countChunksOn = async (day: string) => {
    server.clock.set(`${day}T09:30`);
    await documents.tidy?.(server.context);
    const { rows } = await sql`SELECT content FROM document_chunks`.execute(server.database);
    return rows.length;
  };
  expect(await countChunksOn("2026-03-16")).toBe(1);
  expect(await countChunksOn("2026-03-17")).toBe(0);
});
