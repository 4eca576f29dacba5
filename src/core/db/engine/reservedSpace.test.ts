import { expect, it, vi } from "vitest";
import { reserveSpace, withReservedSpace } from "./reservedSpace";

/** Stubs the browser's file system with slow writes. Returns the sizes of its files. */
function stubStorage(): Map<string, number> {
  const sizes = new Map<string, number>();
  const getFileHandle = async (name: string) => {
    sizes.set(name, sizes.get(name) ?? 0);
    return {
      getFile: async () => ({ size: sizes.get(name) }),
      createWritable: async () => {
        let size = 0;
        return {
          write: async (bytes: Uint8Array) => {
            await new Promise((resolve) => setTimeout(resolve, 10));
            size = bytes.length;
          },
          truncate: async (length: number) => {
            size = length;
          },
          close: async () => void sizes.set(name, size),
        };
      },
    };
  };
  const root = {
    getFileHandle,
    keys: () => [...sizes.keys()],
    removeEntry: async (name: string) => void sizes.delete(name),
  };
  vi.stubGlobal("navigator", { storage: { getDirectory: async () => root } });
  return sizes;
}

it("reserves no space while a deletion needs it, nor afterwards", async () => {
  const sizes = stubStorage();
  await reserveSpace();
  expect([...sizes.values()]).toEqual([8 * 1024 * 1024]);
  sizes.clear();
  const reservation = reserveSpace();
  let isTried = false;
  const sizeDuringDeletion = await withReservedSpace(async () => {
    if (!isTried) {
      isTried = true;
      throw new DOMException("No room", "QuotaExceededError");
    }
    await reserveSpace();
    return sizes.size;
  });
  await reservation;
  expect([sizeDuringDeletion, sizes.size]).toEqual([0, 0]);
});
