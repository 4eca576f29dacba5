import type { CollectionReader } from "../engine/AppDatabase";
import type { NoteId } from "../ids";
import type { AnkiNotetype, AnkiTemplate } from "./AnkiNotetype";
import { questionTest } from "./questionTest";
import { type FieldOrigins, notesInChunks } from "./remapNotes";

interface ChangedNotetype extends Pick<AnkiNotetype, "flds" | "tmpls"> {
  /** The position each field's texts come from, if fields have moved. */
  readonly origins?: FieldOrigins;
}

/** How many cards have a question now, and would have an empty one after the change. */
export async function countEmptiedCards(
  reader: CollectionReader,
  before: AnkiNotetype,
  { origins = before.flds.map((_, position) => position), ...next }: ChangedNotetype,
): Promise<number> {
  const tests = before.tmpls.flatMap((template) => {
    const changed = next.tmpls.find(({ ord }) => ord === template.ord);
    return changed
      ? { ord: template.ord, had: questionTest(before, template), has: questionTest(next, changed) }
      : [];
  });
  let count = 0;
  for await (const notes of notesInChunks(reader, before.id))
    for (const { fields, ords } of notes) {
      const texts = origins.map((origin) => fields[origin ?? -1] ?? "");
      // A cloze type has one template for all cards of a note.
      const cardsOf = (ord: number) => (before.type === 1 ? ords.length : Number(ords.includes(ord)));
      for (const { ord, had, has } of tests) if (had(fields) && !has(texts)) count += cardsOf(ord);
    }
  return count;
}

/**
 * Finds the notes that have cards, but none of this template, and for which its question would not be empty.
 */
export async function findNotesWithoutCard(
  reader: CollectionReader,
  notetype: AnkiNotetype,
  template: AnkiTemplate,
): Promise<NoteId[]> {
  const hasQuestion = questionTest(notetype, template);
  const found: NoteId[] = [];
  for await (const notes of notesInChunks(reader, notetype.id))
    for (const { id, fields, ords } of notes)
      if (ords.length > 0 && !ords.includes(template.ord) && hasQuestion(fields)) found.push(id);
  return found;
}
