import type { AnkiDeck } from "../../../core/db/AnkiDeck";
import type { AppDatabase, CollectionReader } from "../../../core/db/engine/AppDatabase";
import type { Outcome } from "../../../core/db/engine/changeCollection";
import { saveNotes } from "../../../core/db/notes/noteJobs";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import type { AiCardDraft } from "./AiCardDraft";
import { draftNote } from "./draftNote";

interface DraftsToStore {
  readonly drafts: readonly AiCardDraft[];
  readonly notetypes: readonly AnkiNotetype[];
  readonly deck: Pick<AnkiDeck, "id" | "name">;
  readonly now: number;
}

const guidOf = (id: string) => `ai_${id}`;

/** Returns the ids of the drafts that are already stored as notes. */
export async function findStoredDrafts(reader: CollectionReader, drafts: readonly AiCardDraft[]) {
  const ids = drafts.map(({ id }) => id);
  const rows = await reader.runSelect<{ guid: string }>(
    "SELECT guid FROM notes WHERE guid IN (SELECT value FROM json_each(?))",
    [JSON.stringify(ids.map(guidOf))],
  );
  const guids = new Set(rows.map(({ guid }) => guid));
  return new Set(ids.filter((id) => guids.has(guidOf(id))));
}

/** Stores the complete drafts as notes, and returns them. */
export async function storeDrafts(
  database: AppDatabase,
  { drafts, notetypes, deck, now }: DraftsToStore,
): Promise<Outcome<AiCardDraft[]>> {
  const complete = drafts
    .map((draft) => ({ draft, note: draftNote(draft, { notetypes, deck }) }))
    .filter(({ note }) => !note.problem);
  const notes = complete.map(({ draft, note: { notetype, fields, tags } }) => ({
    notetype,
    fields,
    tags,
    guid: guidOf(draft.id),
  }));
  const outcome = notes.length > 0 ? await saveNotes(database, { notes, deckId: deck.id, now }) : undefined;
  if (outcome && !outcome.ok) return outcome;
  return { ok: true, value: complete.map(({ draft }) => draft) };
}
