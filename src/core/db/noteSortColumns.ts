import { replaceTags } from "../text/html";
import type { AnkiNote } from "./AnkiNote";

/** What a note keeps of its first field: the text that lists sort by, and a number that finds notes of the same text. */
export function noteSortColumns(firstField = ""): Pick<AnkiNote, "sfld" | "csum"> {
  const sfld = replaceTags(firstField, "").trim();
  return { sfld, csum: noteChecksum(sfld) };
}

function noteChecksum(text: string): number {
  let sum = 0;
  for (const byte of new TextEncoder().encode(text)) sum = (Math.imul(sum, 31) + byte) >>> 0;
  return sum;
}
