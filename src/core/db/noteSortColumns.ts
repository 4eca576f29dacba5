import { replaceTags } from "../text/html";
import type { AnkiNote } from "./AnkiNote";

/** Columns derived from the first field: `sfld` sorts lists, and `csum` finds notes with the same text. */
export function noteSortColumns(firstField = ""): Pick<AnkiNote, "sfld" | "csum"> {
  const sfld = replaceTags(firstField, "").trim();
  return { sfld, csum: noteChecksum(sfld) };
}

const encoder = new TextEncoder();
/** Reused, since changing the fields of a note type computes thousands of checksums. */
let bytes = new Uint8Array(1024);

function noteChecksum(text: string): number {
  if (bytes.length < text.length * 3) bytes = new Uint8Array(text.length * 3);
  const encoded = bytes;
  const { written } = encoder.encodeInto(text, encoded);
  let sum = 0;
  for (let index = 0; index < written; index += 1) sum = (Math.imul(sum, 31) + encoded[index]!) | 0;
  return sum >>> 0;
}
