import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { CollectionReader, DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { SqlRow } from "../../../core/db/engine/Table";
import { insertStatement, mapRow, type TableRow } from "../../../core/db/engine/TableRow";
import type { NoteId } from "../../../core/db/ids";
import { noteAiExpansionsTable } from "../../../core/db/tables";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";
import { proposalMark } from "../prompts/AiPromptRepository";

/** An AI's answer to a prompt about a note. */
export type NoteAiExpansion = TableRow<typeof noteAiExpansionsTable>;

interface NewExpansion extends Omit<NoteAiExpansion, "createdAt" | "updatedAt"> {
  readonly now: number;
}

export const NoteAiExpansionRepository = {
  /** Returns the answers by `promptKey`, without those to prompts that the learner has deleted. */
  async getExpansionsForNote(
    reader: CollectionReader,
    noteId: NoteId,
  ): Promise<ReadonlyMap<string, NoteAiExpansion>> {
    const rows = await reader.runSelect<SqlRow<typeof noteAiExpansionsTable>>(
      `SELECT * FROM note_ai_expansions
       WHERE note_id = ? AND (prompt_id GLOB ? OR prompt_id IN (SELECT id FROM ai_prompts))`,
      [noteId, `${proposalMark}*`],
    );
    return new Map(rows.map((row) => [row.prompt_id, mapRow(noteAiExpansionsTable, row)]));
  },

  /** Replaces the previous answer. Stores nothing if the note was deleted meanwhile. */
  async saveExpansion(transaction: DatabaseTransaction, { now, ...expansion }: NewExpansion): Promise<void> {
    const found = await transaction.runSelect("SELECT 1 FROM notes WHERE id = ?", [expansion.noteId]);
    if (found.length === 0) return;
    const { sql, params } = insertStatement(
      noteAiExpansionsTable,
      { ...expansion, createdAt: now, updatedAt: now },
      "INSERT OR REPLACE",
    );
    await transaction.runStatement(sql, params);
  },
};

export const noteExpansionsProvider = atomFamily((noteId: NoteId) =>
  loaded(async (get) => {
    const change = get(collectionChangeCounter);
    const answers = await NoteAiExpansionRepository.getExpansionsForNote(get(appDatabaseProvider), noteId);
    return { answers, change };
  }),
);
