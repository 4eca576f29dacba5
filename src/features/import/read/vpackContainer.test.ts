import { expect, it } from "vitest";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import type { Text } from "../../../core/text/Text";
import { texts } from "./texts";
import { readVPackContainer, writeVPackContainer } from "./vpackContainer";

const apkg = Uint8Array.from({ length: 100_000 }, (_, index) => (index * 7) % 256);
const written = writeVPackContainer({ apkg, name: "日语 N5", cardCount: 3 });

/** Returns the container with other bytes at this position. */
const changed = (at: number, ...bytes: number[]) => {
  const copy = written.slice();
  copy.set(bytes, at);
  return copy;
};
/** Returns a container of empty blocks that lacks this one. */
const without = (tag: number) => {
  const blocks = [1, 2, 3, 4, 5, 6, 7].filter((each) => each !== tag).flatMap((each) => [each, 0, 0, 0, 0]);
  return new Uint8Array([...new TextEncoder().encode("VPACK001"), ...blocks, ...new Uint8Array(36)]);
};

it("contains the package that was written", async () => {
  const { name, apkg: found } = await readVPackContainer(new Blob([written]));
  expect(name).toBe("日语 N5");
  expect(new Uint8Array(await found.arrayBuffer())).toEqual(apkg);
});

it.each<[string, Uint8Array<ArrayBuffer>, Text]>([
  ["is too short", written.slice(0, 43), texts.vpackHeader],
  ["has another magic word", changed(7, 50), texts.vpackHeader],
  ["has a block that is longer than the file", changed(9, 255), texts.vpackLength],
  ["lacks the header", without(1), texts.vpackBlock(1)],
  ["lacks the content", without(6), texts.vpackBlock(6)],
])("refuses a container that %s", async (_what, bytes, text) => {
  await expect(readVPackContainer(new Blob([bytes]))).rejects.toEqual(new Refusal(text));
});
