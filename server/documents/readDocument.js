import { parentPort, workerData } from "node:worker_threads";
import { Fault } from "./Fault.js";
import { readMarkdown, readPlainText } from "./readText.js";

/**
 * Runs as it stands, in a thread of its own, which ends with its document: whatever a stranger's file does, it does it
 * there. Each reader gives blocks, `{ text, level?, page? }`; those with a level are headings.
 */
const readers = {
  txt: () => readPlainText,
  md: () => readMarkdown,
  markdown: () => readMarkdown,
  pdf: async () => (await import("./readPdf.js")).readPdf,
  docx: async () => (await import("./readWord.js")).readWord,
  epub: async () => (await import("./readEpub.js")).readEpub,
};

try {
  const { bytes, ext } = workerData;
  let batch = [];
  let sentAt = Date.now();
  const send = () => {
    if (batch.length > 0) parentPort.postMessage({ blocks: batch });
    batch = [];
    sentAt = Date.now();
  };
  const read = await readers[ext]();
  for await (const block of read(bytes)) {
    const text = block.text.replaceAll("\0", "").trim();
    if (text) batch.push({ ...block, text });
    if (batch.length >= 100 || Date.now() - sentAt > 300) send();
  }
  send();
  parentPort.postMessage({ isDone: true });
} catch (error) {
  parentPort.postMessage({ fault: error instanceof Fault ? error.kind : "unreadable" });
}
