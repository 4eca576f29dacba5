import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { CollectionReader, DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { SqlRow } from "../../../core/db/engine/Table";
import { insertStatement, mapRow, type TableRow } from "../../../core/db/engine/TableRow";
import type { NoteId } from "../../../core/db/ids";
import { aiChatMessagesTable, aiChatSessionsTable } from "../../../core/db/tables";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";

export type AiChatMessage = TableRow<typeof aiChatMessagesTable>;

/** Identifies a chat: a note has one for each prompt. */
export interface ChatPlace {
  readonly noteId: NoteId;
  readonly promptKey: string;
}

interface NewMessage extends ChatPlace {
  readonly role: "user" | "assistant";
  readonly content: string;
  readonly now: number;
}

const sessionsOf = "SELECT id FROM ai_chat_sessions WHERE note_id = ?1 AND prompt_id = ?2";

async function findSession(reader: CollectionReader, { noteId, promptKey }: ChatPlace) {
  const [session] = await reader.runSelect<{ id: string }>(`${sessionsOf} ORDER BY created_at LIMIT 1`, [
    noteId,
    promptKey,
  ]);
  return session?.id;
}

export const AiChatRepository = {
  /** Returns the messages without system messages, the oldest first. */
  async getMessages(reader: CollectionReader, place: ChatPlace): Promise<AiChatMessage[]> {
    const sessionId = await findSession(reader, place);
    if (!sessionId) return [];
    const rows = await reader.runSelect<SqlRow<typeof aiChatMessagesTable>>(
      "SELECT * FROM ai_chat_messages WHERE session_id = ? AND role <> 'system' ORDER BY created_at, rowid",
      [sessionId],
    );
    return rows.map((row) => mapRow(aiChatMessagesTable, row));
  },

  /** Adds a message. The first one creates the chat. */
  async addMessage(transaction: DatabaseTransaction, message: NewMessage): Promise<void> {
    const { noteId, promptKey, role, content, now } = message;
    let sessionId = await findSession(transaction, message);
    if (!sessionId) {
      sessionId = crypto.randomUUID();
      const session = insertStatement(aiChatSessionsTable, {
        id: sessionId,
        noteId,
        promptId: promptKey,
        title: "卡片学习辅导",
        createdAt: now,
        updatedAt: now,
      });
      await transaction.runStatement(session.sql, session.params);
    }
    const { sql, params } = insertStatement(aiChatMessagesTable, {
      id: crypto.randomUUID(),
      sessionId,
      role,
      content,
      createdAt: now,
    });
    await transaction.runStatement(sql, params);
    await transaction.runStatement("UPDATE ai_chat_sessions SET updated_at = ? WHERE id = ?", [
      Math.floor(now / 1000),
      sessionId,
    ]);
  },

  async clearMessages(transaction: DatabaseTransaction, { noteId, promptKey }: ChatPlace): Promise<void> {
    await transaction.runStatement(`DELETE FROM ai_chat_messages WHERE session_id IN (${sessionsOf})`, [
      noteId,
      promptKey,
    ]);
  },
};

export const chatMessagesProvider = atomFamily((place: ChatPlace) =>
  loaded((get) => {
    get(collectionChangeCounter);
    return AiChatRepository.getMessages(get(appDatabaseProvider), place);
  }),
);
