import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { CollectionReader, DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { SqlRow } from "../../../core/db/engine/Table";
import { insertStatement, mapRow, type TableRow } from "../../../core/db/engine/TableRow";
import type { NotetypeId } from "../../../core/db/ids";
import { aiPromptsTable } from "../../../core/db/tables";
import { keyed } from "../../../core/state/keyed";
import { loaded } from "../../../core/state/loaded";

/** An instruction for the AI, with the names of fields in double braces where a card's texts belong. */
export type AiPrompt = TableRow<typeof aiPromptsTable>;

/** A prompt that has not been stored, or whose times are not known yet. Without a place it comes last. */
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

/** For whose cards a prompt is: those of one note type, or all. */
export const promptPlace = (notetypeId?: NotetypeId): Pick<AiPrompt, "scopeType" | "targetId"> =>
  notetypeId ? { scopeType: "notetype", targetId: `${notetypeId}` } : { scopeType: "global", targetId: "0" };

export const proposalMark = "draft_";

/**
 * Under which key the answers to a prompt are kept. A proposal has no lasting id: the next ones take its place. Its name
 * says what its answer is about.
 */
export const promptKey = ({ id, name, isSuggested }: Pick<AiPrompt, "id" | "name" | "isSuggested">) =>
  isSuggested ? proposalMark + name : id;

async function nextPlace(reader: CollectionReader): Promise<number> {
  const sql = "SELECT coalesce(max(sort_order) + 1, 0) AS place FROM ai_prompts WHERE NOT is_suggested";
  const [row] = await reader.runSelect<{ place: number }>(sql);
  return row!.place;
}

export const AiPromptRepository = {
  /** Those of one scope, of one target, or all of them; in the learner's order. */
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

  /** What the cards of a note type offer: its own prompts, and those for every type. */
  async getPromptsOfNotetype(reader: CollectionReader, notetypeId: NotetypeId): Promise<AiPrompt[]> {
    const rows = await reader.runSelect<SqlRow<typeof aiPromptsTable>>(
      `SELECT * FROM ai_prompts
       WHERE scope_type IN ('notetype', 'global') AND (target_id = ?1 OR (scope_type = 'global' AND target_id = '0'))
       ORDER BY sort_order`,
      [`${notetypeId}`],
    );
    return rows.map((row) => mapRow(aiPromptsTable, row));
  },

  /** A prompt with the same id is replaced. */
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

export const promptsOfNotetypeProvider = keyed((notetypeId: NotetypeId) =>
  loaded((get) => {
    get(collectionChangeCounter);
    return AiPromptRepository.getPromptsOfNotetype(get(appDatabaseProvider), notetypeId);
  }),
);

export const allPromptsProvider = loaded((get) => {
  get(collectionChangeCounter);
  return AiPromptRepository.getPrompts(get(appDatabaseProvider));
});

/** How many prompts the learner has made, for all note types together or for one. Proposals do not count. */
export const userPromptCount = keyed((notetypeId: NotetypeId | null) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const [row] = await get(appDatabaseProvider).runSelect<{ count: number }>(
      `SELECT count(*) AS count FROM ai_prompts WHERE is_suggested = 0 AND (?1 = '' OR target_id = ?1)`,
      [notetypeId === null ? "" : `${notetypeId}`],
    );
    return row?.count ?? 0;
  }),
);
