import { TextWriter, Uint8ArrayReader, ZipReader } from "@zip.js/zip.js";
import { DocumentError } from "./DocumentError.js";

/** Limits in bytes, unpacked, against zip bombs: for all files together, and for one text. */
const maxTotalSize = 300 * 1024 * 1024;
const maxTextSize = 20 * 1024 * 1024;

export async function openZip(bytes) {
  const reader = new ZipReader(new Uint8ArrayReader(bytes), { useWebWorkers: false });
  const entries = await reader.getEntries();
  if (entries.reduce((sum, { uncompressedSize }) => sum + uncompressedSize, 0) > maxTotalSize)
    throw new DocumentError("tooLarge");
  const byName = new Map(entries.map((entry) => [entry.filename, entry]));
  return {
    has: (name) => byName.has(name),
    async text(name) {
      const entry = byName.get(name);
      if (!entry) return undefined;
      if (entry.encrypted) throw new DocumentError("locked");
      if (entry.uncompressedSize > maxTextSize) throw new DocumentError("tooLarge");
      return entry.getData(new TextWriter());
    },
    close: () => reader.close(),
  };
}
