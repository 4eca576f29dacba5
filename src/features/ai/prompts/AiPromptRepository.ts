import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { CollectionReader, DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { SqlRow } from "../../../core/db/engine/Table";
import { insertStatement, mapRow, type TableRow } from "../../../core/db/engine/TableRow";
import type { NotetypeId } from "../../../core/db/ids";
import { aiPromptsTable } from "../../../core/db/tables";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";

/** An instruction for the AI. Field names in double braces are placeholders for a note's texts. */
export type AiPrompt = TableRow<typeof aiPromptsTable>;

/** A prompt to store. Without `sortOrder`, it is added at the end. */
export type NewAiPrompt = Omit<AiPrompt, "createdAt" | "updatedAt" | "sortOrder"> &
  Partial<Pick<AiPrompt, "createdAt" | "sortOrder">>;

/** On which sides of a card a prompt is offered. */
export const showPositions = ["none", "front", "back", "both"] as const;

export const blankPrompt: NewAiPrompt = {
  id: "",
  scopeType: "notetype",
  targetId: "0",
  name: "",
  promptTemplate: "",
  type: "single",
  chainConfig: null,
  tone: "teal",
  showPosition: "none",
  autoExecute: false,
  isSuggested: false,
};

/** Returns the scope of a prompt: one note type, or all of them without `notetypeId`. */
export const promptPlace = (notetypeId?: NotetypeId): Pick<AiPrompt, "scopeType" | "targetId"> =>
  notetypeId ? { scopeType: "notetype", targetId: `${notetypeId}` } : { scopeType: "global", targetId: "0" };

export const proposalMark = "draft_";

/**
 * Returns the key under which the answers to a prompt are stored. Suggested prompts use their name, because
 * new suggestions reuse the ids of old ones.
 */
export const promptKey = ({ id, name, isSuggested }: Pick<AiPrompt, "id" | "name" | "isSuggested">) =>
  isSuggested ? proposalMark + name : id;

async function nextPlace(reader: CollectionReader): Promise<number> {
  const sql = "SELECT coalesce(max(sort_order) + 1, 0) AS place FROM ai_prompts WHERE NOT is_suggested";
  const [row] = await reader.runSelect<{ place: number }>(sql);
  return row!.place;
}

export const AiPromptRepository = {
  /** Returns prompts in the learner's order, filtered by scope and target if these are given. */
  async getPrompts(
    reader: CollectionReader,
    { scopeType = "", targetId = "" }: { scopeType?: string; targetId?: string } = {},
  ): Promise<AiPrompt[]> {
    const rows = await reader.runSelect<SqlRow<typeof aiPromptsTable>>(
      `SELECT * FROM ai_prompts WHERE (?1 = '' OR scope_type = ?1) AND (?2 = '' OR target_id = ?2)
       ORDER BY sort_order`,
      [scopeType, targetId],
    );
    return rows.map((row) => mapRow(aiPromptsTable, row));
  },

  /** Returns the prompts of a note type, and those for all note types. */
  async getPromptsOfNotetype(reader: CollectionReader, notetypeId: NotetypeId): Promise<AiPrompt[]> {
    const rows = await reader.runSelect<SqlRow<typeof aiPromptsTable>>(
      `SELECT * FROM ai_prompts
       WHERE scope_type IN ('notetype', 'global') AND (target_id = ?1 OR (scope_type = 'global' AND target_id = '0'))
       ORDER BY sort_order`,
      [`${notetypeId}`],
    );
    return rows.map((row) => mapRow(aiPromptsTable, row));
  },

  /** Replaces a prompt with the same id. */
  async savePrompt(
    transaction: DatabaseTransaction,
    { now, ...prompt }: NewAiPrompt & { now: number },
  ): Promise<void> {
    const sortOrder = prompt.sortOrder ?? (await nextPlace(transaction));
    const row = { ...prompt, sortOrder, createdAt: prompt.createdAt ?? now, updatedAt: now };
    const { sql, params } = insertStatement(aiPromptsTable, row, "INSERT OR REPLACE");
    await transaction.runStatement(sql, params);
  },

  async deletePrompt(transaction: DatabaseTransaction, { id }: { id: string }): Promise<void> {
    await transaction.runStatement("DELETE FROM ai_prompts WHERE id = ?", [id]);
  },

  async setOrder(transaction: DatabaseTransaction, { ids }: { ids: readonly string[] }): Promise<void> {
    await transaction.runStatements(
      "UPDATE ai_prompts SET sort_order = ? WHERE id = ?",
      ids.map((id, place) => [place, id]),
    );
  },
};

export const promptsOfNotetypeProvider = atomFamily((notetypeId: NotetypeId) =>
  loaded((get) => {
    get(collectionChangeCounter);
    return AiPromptRepository.getPromptsOfNotetype(get(appDatabaseProvider), notetypeId);
  }),
);

export const allPromptsProvider = loaded((get) => {
  get(collectionChangeCounter);
  return AiPromptRepository.getPrompts(get(appDatabaseProvider));
});

/** The number of the learner's prompts for one note type, or in total for `null`, without suggested ones. */
export const userPromptCount = atomFamily((notetypeId: NotetypeId | null) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const [row] = await get(appDatabaseProvider).runSelect<{ count: number }>(
      `SELECT count(*) AS count FROM ai_prompts WHERE is_suggested = 0 AND (?1 = '' OR target_id = ?1)`,
      [notetypeId === null ? "" : `${notetypeId}`],
    );
    return row?.count ?? 0;
  }),
);
