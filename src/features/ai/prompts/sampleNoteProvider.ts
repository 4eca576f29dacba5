import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { CardId, NoteId, NotetypeId } from "../../../core/db/ids";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";
import { loadCardItems } from "../../cards/loadCardItems";
import { aiNoteOf } from "../AiNote";

/** A note to try prompts on: the one that the learner comes from, or else the one that was edited last. */
export const sampleNoteProvider = atomFamily(
  ({ notetypeId, noteId }: { notetypeId: NotetypeId; noteId?: NoteId }) =>
    loaded(async (get) => {
      const database = get(appDatabaseProvider);
      const [card] = await database.runSelect<{ id: CardId }>(
        `SELECT cards.id FROM notes JOIN cards ON nid = notes.id WHERE mid = ?1
       ORDER BY notes.id = ?2 DESC, notes.mod DESC LIMIT 1`,
        [notetypeId, noteId ?? 0],
      );
      const [item] = card ? await loadCardItems(database, [card.id]) : [];
      return { note: item && aiNoteOf(item) };
    }),
);
