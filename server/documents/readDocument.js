import { parentPort, workerData } from "node:worker_threads";
import { ChunkCutter } from "./ChunkCutter.js";
import { DocumentError } from "./DocumentError.js";
import { readMarkdown, readPlainText } from "./readText.js";

/**
 * Runs in a worker thread that ends with its document, so that a malicious file cannot harm the server. The
 * server loads this file as it is, so it is plain JavaScript. Each reader yields one `Block` after the other.
 */
const readers = {
  txt: () => readPlainText,
  md: () => readMarkdown,
  markdown: () => readMarkdown,
  pdf: async () => (await import("./readPdf.js")).readPdf,
  docx: async () => (await import("./readWord.js")).readWord,
  epub: async () => (await import("./readEpub.js")).readEpub,
};

/** The longest novels have half as many chunks. */
const maxChunks = 10_000;
/** How many chunks the database stores at once. */
const maxBatchSize = 100;

try {
  const { bytes, ext } = workerData;
  const cutter = new ChunkCutter();
  let batch = [];
  let count = 0;
  let sentAt = Date.now();
  const send = () => {
    if (batch.length > 0) parentPort.postMessage({ chunks: batch });
    batch = [];
    sentAt = Date.now();
  };
  const take = (chunks) => {
    for (const chunk of chunks) {
      count += 1;
      if (count > maxChunks) throw new DocumentError("tooLarge");
      batch.push(chunk);
      if (batch.length >= maxBatchSize) send();
    }
    if (Date.now() - sentAt > 300) send();
  };
  const read = await readers[ext]();
  for await (const block of read(bytes)) {
    const text = block.text.replaceAll("\0", "").trim();
    if (text) take(cutter.add({ ...block, text }));
  }
  take(cutter.end());
  send();
  parentPort.postMessage({ isDone: true });
} catch (error) {
  parentPort.postMessage({ fault: error instanceof DocumentError ? error.kind : "unreadable" });
}
