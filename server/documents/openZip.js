import { TextWriter, Uint8ArrayReader, ZipReader } from "@zip.js/zip.js";
import { Fault } from "./Fault.js";

/** All members together, unpacked. A text of that length fills a shelf. */
const largest = 300 * 1024 * 1024;
const largestText = 20 * 1024 * 1024;

export async function openZip(bytes) {
  const reader = new ZipReader(new Uint8ArrayReader(bytes), { useWebWorkers: false });
  const entries = await reader.getEntries();
  if (entries.reduce((sum, { uncompressedSize }) => sum + uncompressedSize, 0) > largest)
    throw new Fault("tooLarge");
  const byName = new Map(entries.map((entry) => [entry.filename, entry]));
  return {
    has: (name) => byName.has(name),
    async text(name) {
      const entry = byName.get(name);
      if (!entry) return undefined;
      if (entry.encrypted) throw new Fault("locked");
      if (entry.uncompressedSize > largestText) throw new Fault("tooLarge");
      return entry.getData(new TextWriter());
    },
    close: () => reader.close(),
  };
}
