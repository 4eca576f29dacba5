import type { NoteId, NotetypeId } from "./ids";

/** The learner's texts, from which the cards are made. */
export interface AnkiNote {
  readonly id: NoteId;
  readonly guid: string;
  readonly mid: NotetypeId;
  /** One text per field of the note type, in the order of the fields. */
  readonly flds: readonly string[];
  /** Separated by spaces. */
  readonly tags: string;
  /** Epoch seconds. */
  readonly mod: number;
  /** -1 for a change made on this device. */
  readonly usn: number;
  /** The text by which lists are sorted. */
  readonly sfld: string;
  readonly csum: number;
  readonly flags: number;
  readonly data: string;
}

export function ankiNote(
  parts: Pick<AnkiNote, "id" | "guid" | "mid" | "flds"> & Partial<AnkiNote>,
): AnkiNote {
  return { tags: "", mod: 0, usn: -1, sfld: "", csum: 0, flags: 0, data: "", ...parts };
}

/** Separates the fields of a note in the column `flds`. */
export const fieldSeparator = "\x1f";

export interface NoteParts {
  id: NoteId;
  guid: string;
  mid: NotetypeId;
  flds: string;
  tags?: string;
  sfld?: string;
  csum?: number;
  flags?: number;
  data?: string;
  mod?: number;
  usn?: number;
}

/** Builds a note from its stored fields. Without `sfld`, the first field is the sort text. */
export function noteFromFlds({ flds: joinedFields, sfld, ...parts }: NoteParts): AnkiNote {
  const flds = joinedFields.split(fieldSeparator);
  return ankiNote({ ...parts, flds, sfld: sfld || (flds[0] ?? "") });
}
