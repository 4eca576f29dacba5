import { expect, it } from "vitest";
import type { SyncFile } from "../../../platform/SyncFile";
import { giveNamesBack } from "./giveNamesBack";

/** With this number behind the place for its name. */
function fileOf(firstBytes: number): SyncFile {
  let bytes = new Uint8Array(8192);
  new DataView(bytes.buffer).setUint32(4096, firstBytes);
  return {
    read(into, { at }) {
      into.set(bytes.subarray(at, at + into.length));
      return into.length;
    },
    write(content, { at }) {
      bytes.set(content, at);
      return content.length;
    },
    getSize: () => bytes.length,
    truncate(size) {
      bytes = bytes.slice(0, size);
    },
    flush() {},
    close() {},
  };
}

it("calls a collection damaged that is empty beside its log, before SQLite takes it for a new one", () => {
  const [database, log] = [fileOf(0x53514c69), fileOf(0x377f0682)];
  const look = () => giveNamesBack([database, log], "/collection");
  look();
  expect(look).not.toThrow();
  database.truncate(4096);
  expect(look).toThrow("empty");
  database.truncate(0);
  expect(look).toThrow("empty");
});
