import { expect, it } from "vitest";
import type { SyncFile } from "../../../platform/SyncFile";
import { openInMemory } from "../setup/openTestCollection";
import { prepareCollection } from "../setup/prepareCollection";
import { repairHeader, repairLength } from "./repairHeader";

const start = 4096;
const connection = await openInMemory();
prepareCollection(connection, { now: Date.now() });
const whole = connection.sqlite.capi.sqlite3_js_db_export(connection.raw);
// Unlike this database in memory, a collection has a write-ahead log, which these two bytes say.
whole.set([2, 2], 18);

/** Returns a damaged database after the repair. */
function repaired(damaged: Uint8Array, { isFull = false } = {}): Uint8Array {
  let content = new Uint8Array(start + damaged.length);
  content.set(damaged, start);
  const file: SyncFile = {
    read(into, { at }) {
      into.set(content.subarray(at, at + into.length));
      return into.length;
    },
    write(bytes, { at }) {
      content.set(bytes, at);
      return bytes.length;
    },
    getSize: () => content.length,
    truncate(size) {
      if (isFull && size > content.length) throw new DOMException("No room", "QuotaExceededError");
      const longer = new Uint8Array(size);
      longer.set(content.subarray(0, size));
      content = longer;
    },
    flush() {},
    close() {},
  };
  if (repairHeader(file)) repairLength(file);
  return content.subarray(start);
}

const first = (bytes: Uint8Array) => [...bytes.subarray(0, 100)];

/** The bytes that differ between collections: change counters, freelist, and versions. */
const differs = (at: number) => (at >= 24 && at < 28) || (at >= 32 && at < 44) || at === 63 || at >= 92;

const wholeBut = (at: number, ...bytes: number[]) => {
  const changed = whole.slice();
  changed.set(bytes, at);
  return changed;
};

it("repairs a wrong bit in the database header, where it is the same for all collections", () => {
  for (let at = 0; at < 100; at += 1)
    for (let bit = 1; bit < 256; bit *= 2) {
      const damaged = wholeBut(at, whole[at]! ^ bit);
      const found = repaired(damaged);
      // Additional pages do no harm.
      const isLeft = differs(at) || found.length > whole.length;
      expect(first(found), `${at} ^ ${bit}`).toEqual(first(isLeft ? damaged : whole));
      expect(found.length).toBe(new DataView(found.buffer, found.byteOffset).getUint32(28) * 8192);
    }
});

it("does not change a file with several wrong bytes", () => {
  const damaged = wholeBut(14, 7, 7, 7, 7);
  expect(first(repaired(damaged))).toEqual(first(damaged));
});

it("replaces a lost end with empty pages, so that the others can be read", () => {
  const found = repaired(whole.subarray(0, -20_000));
  expect(first(found)).toEqual(first(whole));
  expect(found).toHaveLength(whole.length);
});

it("does not extend a truncated file on a full disk", () => {
  const damaged = whole.subarray(0, -20_000);
  expect(repaired(damaged, { isFull: true })).toHaveLength(damaged.length);
});
