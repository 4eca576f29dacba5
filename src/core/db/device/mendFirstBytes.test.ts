import { expect, it } from "vitest";
import type { SyncFile } from "../../../platform/SyncFile";
import { openInMemory } from "../setup/openTestCollection";
import { prepareCollection } from "../setup/prepareCollection";
import { mendFirstBytes, mendLength } from "./mendFirstBytes";

const start = 4096;
const connection = await openInMemory();
prepareCollection(connection, { now: Date.now() });
const whole = connection.sqlite.capi.sqlite3_js_db_export(connection.raw);
// In memory there is no log, of which these would tell.
whole.set([2, 2], 18);

/** What becomes of the collection when it opens. */
function mended(damaged: Uint8Array, { isFull = false } = {}): Uint8Array {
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
  if (mendFirstBytes(file)) mendLength(file);
  return content.subarray(start);
}

const first = (bytes: Uint8Array) => [...bytes.subarray(0, 100)];

/** How often something has changed, the free pages, and which version the tables have. */
const differs = (at: number) => (at >= 24 && at < 28) || (at >= 32 && at < 44) || at === 63 || at >= 92;

const wholeBut = (at: number, ...bytes: number[]) => {
  const changed = whole.slice();
  changed.set(bytes, at);
  return changed;
};

it("puts right one changed bit among the first bytes, where every collection has the same", () => {
  for (let at = 0; at < 100; at += 1)
    for (let bit = 1; bit < 256; bit *= 2) {
      const damaged = wholeBut(at, whole[at]! ^ bit);
      const found = mended(damaged);
      // With more pages than there were, none is lost.
      const isLeft = differs(at) || found.length > whole.length;
      expect(first(found), `${at} ^ ${bit}`).toEqual(first(isLeft ? damaged : whole));
      expect(found.length).toBe(new DataView(found.buffer, found.byteOffset).getUint32(28) * 8192);
    }
});

it("leaves a file alone of which more has changed than it can tell", () => {
  const damaged = wholeBut(14, 7, 7, 7, 7);
  expect(first(mended(damaged))).toEqual(first(damaged));
});

it("puts empty pages in the place of a lost end, so that the others can be read", () => {
  const found = mended(whole.subarray(0, -20_000));
  expect(first(found)).toEqual(first(whole));
  expect(found).toHaveLength(whole.length);
});

it("leaves a lost end to the log where the phone is full", () => {
  const damaged = whole.subarray(0, -20_000);
  expect(mended(damaged, { isFull: true })).toHaveLength(damaged.length);
});
