import type { Text, Texts } from "../../text/Text";
import { renameFieldsInTemplate } from "../../text/templateTags";
import { deleteOrphanedAiContent } from "../aiContent";
import type { CollectionReader, DatabaseTransaction } from "../engine/AppDatabase";
import { Refusal } from "../engine/DatabaseError";
import { freeId } from "../engine/freeId";
import { inSeconds } from "../engine/inSeconds";
import type { SqlValue } from "../engine/SqliteConnection";
import type { Table } from "../engine/Table";
import { mapRow } from "../engine/TableRow";
import type { NotetypeId } from "../ids";
import { requestMediaCleanup } from "../storedMedia";
import { fieldsTable, notetypesTable, templatesTable } from "../tables";
import type { AnkiNoteField, AnkiNotetype, AnkiTemplate } from "./AnkiNotetype";
import { cardTemplate, newPartId } from "./AnkiNotetype";
import { cardsOf, cardsWithoutTemplate, countCards, deleteCards } from "./cardsOfNotetype";
import { findNotesWithoutCard } from "./emptyQuestions";
import { mapToNotetype } from "./mapToNotetype";
import { notetypeStatements } from "./notetypeStatements";
import { type OnProgress, remapNotes } from "./remapNotes";
import { renameFieldsInTemplates } from "./renameFieldsInTemplates";

/** A field in an edited list, with what is needed to update notes and templates. */
export interface EditedField {
  readonly field: AnkiNoteField;
  /** Its position in the stored note type. `undefined` for a new field. */
  readonly origin?: number;
  /** Its name in the templates. */
  readonly nameInTemplates?: string;
}

export interface NotetypeEdit {
  /** The note type when the page opened. */
  readonly before: AnkiNotetype;
  /** Changes other than the fields. */
  readonly changes?: Partial<
    Pick<AnkiNotetype, "name" | "type" | "sortf" | "did" | "css" | "originalStockKind">
  >;
  readonly fields: readonly EditedField[];
  /** Templates of another note type, which replace its own. */
  readonly templates?: readonly AnkiTemplate[];
}

export interface TemplateEdit
  extends Pick<AnkiTemplate, "name" | "qfmt" | "afmt" | "bqfmt" | "bafmt" | "did"> {
  readonly notetypeId: NotetypeId;
  /** The template that is replaced. `undefined` for a new one. */
  readonly ord?: number;
}

export interface TemplatePlace {
  readonly notetypeId: NotetypeId;
  readonly ord: number;
}

interface Timed {
  readonly now: number;
}

/** Reads and writes note types. Writes need a transaction. */
export const AnkiNotetypeRepository = {
  /** Sorted by last change, the newest first. Note types that cannot be read are left out. */
  getAllNotetypes: (reader: CollectionReader) => readNotetypes(reader),

  async getNotetypeById(reader: CollectionReader, id: NotetypeId): Promise<AnkiNotetype | undefined> {
    const [notetype] = await readNotetypes(reader, id);
    return notetype;
  },

  /** Stores a new note type. If its id is taken, it gets another one. */
  async addNotetype(
    transaction: DatabaseTransaction,
    notetype: AnkiNotetype,
    { now }: { now: number },
  ): Promise<AnkiNotetype> {
    const name = notetype.name.toLowerCase();
    const names = await transaction.runSelect<{ name: string }>("SELECT name FROM notetypes");
    if (names.some((other) => other.name.toLowerCase() === name))
      throw new Refusal(texts.nameTaken(notetype.name));
    const id = await freeId<NotetypeId>(transaction, [notetypesTable], notetype.id || now);
    return write(transaction, { ...notetype, id }, now);
  },

  /**
   * Updates a note type. The texts of its notes, and the field names in templates and prompts, are adapted.
   */
  async updateNotetype(
    transaction: DatabaseTransaction,
    { before, changes, fields, templates, now }: NotetypeEdit & Timed,
    onProgress?: OnProgress,
  ): Promise<AnkiNotetype> {
    const stored = await expectNotetype(transaction, before.id);
    const isUnchanged =
      stored.flds.length === before.flds.length &&
      stored.flds.every((field, index) => field.name === before.flds[index]!.name);
    if (!isUnchanged) throw new Refusal(texts.fieldsChanged);
    // The card editor finds the fields of built-in note types by position.
    const isFixed = ({ preventDeletion }: AnkiNoteField, position: number) =>
      preventDeletion && fields[position]?.origin !== position;
    if (stored.preventDeletion && stored.flds.some(isFixed)) throw new Refusal(texts.fixedFields);

    // Not `nameInTemplates`: in templates of another note type, a field may have another name.
    const newNames = renamedFields(
      fields.map(({ field, origin = -1 }) => [stored.flds[origin]?.name, field.name]),
    );
    const next = editedNotetype(markChanged(stored), { changes, fields, templates });
    if (templates) {
      await deleteCards(transaction, cardsWithoutTemplate(stored, next));
      await transaction.runStatement("DELETE FROM template_beautify_configs WHERE ntid = ?", [stored.id]);
    } else if (newNames.size > 0) await renameFieldsInLooks(transaction, stored.id, newNames);
    if (newNames.size > 0) await renameFieldsInPrompts(transaction, stored.id, newNames);
    const origins = fields.map(({ origin }) => origin);
    const isMoved =
      origins.length !== stored.flds.length || origins.some((origin, index) => origin !== index);
    if (isMoved) await remapNotes(transaction, stored.id, origins, onProgress);
    return write(transaction, next, now);
  },

  /** Deletes a note type with its notes and cards. */
  async deleteNotetype(transaction: DatabaseTransaction, id: NotetypeId): Promise<void> {
    const { preventDeletion } = await expectNotetype(transaction, id);
    if (preventDeletion) throw new Refusal(texts.builtInNotetype);
    await deleteCards(transaction, cardsOf(id));
    for (const [table, key] of [
      ["notes", "mid"],
      ["template_beautify_configs", "ntid"],
      ["templates", "ntid"],
      ["fields", "ntid"],
      ["notetypes", "id"],
    ])
      await transaction.runStatement(`DELETE FROM ${table} WHERE ${key} = ?`, [id]);
    await transaction.runStatement("DELETE FROM ai_prompts WHERE target_id = ?", [`${id}`]);
    await deleteOrphanedAiContent(transaction);
    await requestMediaCleanup(transaction);
  },

  /**
   * Adds or replaces a template. Existing notes get no new cards, and the template's design stays as it is.
   */
  async saveTemplate(
    transaction: DatabaseTransaction,
    { notetypeId, ord, now, ...parts }: TemplateEdit & Timed,
  ): Promise<AnkiTemplate> {
    const notetype = await expectNotetype(transaction, notetypeId);
    const before = notetype.tmpls.find((template) => template.ord === ord);
    if (ord !== undefined && !before) throw new Refusal(texts.templateGone);
    if (before?.preventDeletion) throw new Refusal(texts.builtInTemplate);
    const refusal = before ? undefined : whyNoMoreTemplates(notetype);
    if (refusal) throw new Refusal(refusal);
    const number = ord ?? Math.max(-1, ...notetype.tmpls.map((template) => template.ord)) + 1;
    const saved = cardTemplate({
      ...parts,
      id: before ? before.id : newPartId(now, number),
      afmt: parts.afmt.trim() ? parts.afmt : parts.qfmt,
      ord: number,
    });
    const tmpls = before
      ? notetype.tmpls.map((template) => (template === before ? saved : template))
      : [...notetype.tmpls, saved];
    await write(transaction, { ...markChanged(notetype), did: parts.did ?? notetype.did, tmpls }, now);
    return saved;
  },

  /**
   * Creates a template's missing cards, each in the deck of the note's first card. Skips notes without any
   * card, and notes for which the question would be empty. Returns the number of new cards.
   */
  async makeCards(
    transaction: DatabaseTransaction,
    { notetypeId, ord, now }: TemplatePlace & Timed,
  ): Promise<number> {
    const notetype = await expectNotetype(transaction, notetypeId);
    const template = notetype.tmpls.find((each) => each.ord === ord);
    if (!template) throw new Refusal(texts.templateGone);
    return transaction.runStatement(
      `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, "left", odue, odid, flags, data)
       SELECT last.id + row_number() OVER (ORDER BY first.nid), first.nid, first.did, ?2, ?3, -1, 0, 0,
         last.due + row_number() OVER (ORDER BY first.nid), 0, 2500, 0, 0, 0, 0, 0, 0, ''
       FROM (SELECT nid, coalesce(nullif(odid, 0), did) AS did, min(ord) FROM cards
             WHERE nid IN (SELECT value FROM json_each(?1)) GROUP BY nid) AS first,
         (SELECT max(?4, coalesce(max(id), 0)) AS id, coalesce(max(due) FILTER (WHERE queue = 0), 0) AS due
          FROM cards) AS last`,
      [JSON.stringify(await findNotesWithoutCard(transaction, notetype, template)), ord, inSeconds(now), now],
    );
  },

  /** Deletes a template with its cards. Later templates and their cards move up by one. */
  async deleteTemplate(
    transaction: DatabaseTransaction,
    { notetypeId, ord, now }: TemplatePlace & Timed,
  ): Promise<void> {
    const notetype = await expectNotetype(transaction, notetypeId);
    const deleted = notetype.tmpls.find((template) => template.ord === ord);
    if (!deleted) throw new Refusal(texts.templateGone);
    const refusal = whyTemplateStays(notetype, deleted);
    if (refusal) throw new Refusal(refusal);
    await deleteCards(transaction, cardsOf(notetypeId, ord));
    await transaction.runStatement(
      "UPDATE cards SET ord = ord - 1 WHERE nid IN (SELECT id FROM notes WHERE mid = ?) AND ord > ?",
      [notetypeId, ord],
    );
    // Shifted via negative numbers, since `ord` must be unique after every changed row.
    for (const change of [
      "DELETE FROM template_beautify_configs WHERE ntid = ?1 AND ord = ?2",
      "UPDATE template_beautify_configs SET ord = -ord WHERE ntid = ?1 AND ord > ?2",
    ])
      await transaction.runStatement(change, [notetypeId, ord]);
    await transaction.runStatement(
      "UPDATE template_beautify_configs SET ord = -ord - 1 WHERE ntid = ? AND ord < 0",
      [notetypeId],
    );
    const tmpls = notetype.tmpls
      .filter((template) => template !== deleted)
      .map((template) => (template.ord > ord ? { ...template, ord: template.ord - 1 } : template));
    await write(transaction, { ...markChanged(notetype), tmpls }, now);
  },

  /** Counts the cards of one template, or of all templates of a note type. */
  countCards: (reader: CollectionReader, id: NotetypeId, ord?: number) =>
    countCards(reader, cardsOf(id, ord)),

  /** How many cards would be deleted if a note type took over the templates of another one. */
  countCardsWithoutTemplate: (
    reader: CollectionReader,
    before: AnkiNotetype,
    next: Pick<AnkiNotetype, "type" | "tmpls">,
  ) => countCards(reader, cardsWithoutTemplate(before, next)),
};

/** Returns the old and new names of the fields that have both, if they differ. */
const renamedFields = (names: readonly (readonly [oldName: string | undefined, newName: string])[]) =>
  new Map(
    names.flatMap(([oldName, newName]) =>
      oldName !== undefined && oldName !== newName ? [[oldName, newName] as const] : [],
    ),
  );

/** The note type after an edit. */
export const editedNotetype = (
  before: AnkiNotetype,
  { changes, fields, templates }: Omit<NotetypeEdit, "before">,
): AnkiNotetype => ({
  ...before,
  ...changes,
  flds: fields.map(({ field }, ord) => ({ ...field, ord })),
  tmpls: renameFieldsInTemplates(
    templates ?? before.tmpls,
    renamedFields(fields.map(({ field, nameInTemplates }) => [nameInTemplates, field.name])),
  ),
});

/**
 * Why a template cannot be deleted, or `undefined` if it can, like those that learners add to built-in types.
 */
export function whyTemplateStays(notetype: AnkiNotetype, template: AnkiTemplate): Text | undefined {
  if (template.preventDeletion) return texts.builtInTemplate;
  if (notetype.type === 1) return texts.clozeTemplateStays;
  return notetype.tmpls.length < 2 ? texts.lastTemplate : undefined;
}

/** Why no template can be added, or `undefined` if one can. */
export const whyNoMoreTemplates = ({ type, tmpls }: AnkiNotetype): Text | undefined =>
  type === 1 && tmpls.length > 0 ? texts.oneClozeTemplate : undefined;

const texts = {
  nameTaken: (name: string) => ({
    zh: `笔记类型 "${name}" 已存在`,
    en: `There is already a note type named "${name}"`,
  }),
  notetypeGone: { zh: "该笔记类型已不存在", en: "This note type no longer exists" },
  fieldsChanged: {
    zh: "字段已在别处更改，请重新打开后再编辑。",
    en: "The fields were changed elsewhere. Open the note type again to edit them.",
  },
  fixedFields: {
    zh: "内置类型的字段不能移动或删除。",
    en: "The fields of a built-in type can't be moved or deleted.",
  },
  builtInNotetype: { zh: "内置笔记类型不可删除", en: "Built-in note types cannot be deleted" },
  templateGone: { zh: "该卡片模板已不存在", en: "This card template no longer exists" },
  builtInTemplate: { zh: "内置模板禁止删除", en: "Built-in templates cannot be deleted" },
  oneClozeTemplate: {
    zh: "Cloze 填空模型只能包含 1 个模板",
    en: "A cloze note type can only have one template",
  },
  clozeTemplateStays: {
    zh: "Cloze 填空模型必须保留 1 个模板，无法删除",
    en: "Cloze models must keep at least one template and cannot be deleted",
  },
  lastTemplate: { zh: "至少需要保留 1 个模板", en: "At least one template must be kept" },
} satisfies Texts;

async function expectNotetype(reader: CollectionReader, id: NotetypeId): Promise<AnkiNotetype> {
  const [notetype] = await readNotetypes(reader, id);
  if (!notetype) throw new Refusal(texts.notetypeGone);
  return notetype;
}

/**
 * Marks it as changed now: `notetypeStatements` stores the current time instead of 0. Otherwise, importing an
 * older version would undo the learner's changes.
 */
const markChanged = (notetype: AnkiNotetype): AnkiNotetype => ({ ...notetype, mtimeSecs: 0, usn: -1 });

async function write(transaction: DatabaseTransaction, notetype: AnkiNotetype, now: number) {
  for (const { sql, params } of notetypeStatements(notetype, { now }))
    await transaction.runStatement(sql, params);
  return notetype;
}

async function renameFieldsInLooks(
  transaction: DatabaseTransaction,
  id: NotetypeId,
  newNames: ReadonlyMap<string, string>,
) {
  const columns = ["qfmt", "afmt", "orig_qfmt", "orig_afmt"] as const;
  const looks = await transaction.runSelect<
    Record<(typeof columns)[number], string | null> & { ord: number }
  >(`SELECT ord, ${columns.join(", ")} FROM template_beautify_configs WHERE ntid = ?`, [id]);
  await transaction.runStatements(
    `UPDATE template_beautify_configs SET ${columns.map((column) => `${column} = ?`).join(", ")}
     WHERE ntid = ? AND ord = ?`,
    looks.map((look) => [
      ...columns.map((column) => look[column] && renameFieldsInTemplate(look[column], newNames)),
      id,
      look.ord,
    ]),
  );
}

async function renameFieldsInPrompts(
  transaction: DatabaseTransaction,
  id: NotetypeId,
  newNames: ReadonlyMap<string, string>,
) {
  const prompts = await transaction.runSelect<{ id: string; prompt_template: string }>(
    "SELECT id, prompt_template FROM ai_prompts WHERE target_id = ?",
    [`${id}`],
  );
  await transaction.runStatements(
    "UPDATE ai_prompts SET prompt_template = ? WHERE id = ?",
    prompts.map((prompt) => [renameFieldsInTemplate(prompt.prompt_template, newNames), prompt.id]),
  );
}

async function readNotetypes(reader: CollectionReader, id?: NotetypeId): Promise<AnkiNotetype[]> {
  const read = async <Of extends Table>(table: Of, key: string, order: string) => {
    const [where, params] = id === undefined ? ["", []] : [`WHERE ${key} = ?`, [id]];
    const sql = `SELECT * FROM ${table.name} ${where} ORDER BY ${order}`;
    return (await reader.runSelect<Record<string, SqlValue>>(sql, params)).map((row) => mapRow(table, row));
  };
  const [notetypes, fields, templates] = await Promise.all([
    read(notetypesTable, "id", "mtime_secs DESC, id DESC"),
    read(fieldsTable, "ntid", "ntid, ord"),
    read(templatesTable, "ntid", "ntid, ord"),
  ]);
  const fieldsOf = byNotetype(fields);
  const templatesOf = byNotetype(templates);
  return notetypes.flatMap(
    (row) => mapToNotetype(row, fieldsOf.get(row.id) ?? [], templatesOf.get(row.id) ?? []) ?? [],
  );
}

function byNotetype<Row extends { ntid: number }>(rows: readonly Row[]): Map<number, Row[]> {
  const groups = new Map<number, Row[]>();
  for (const row of rows) {
    const group = groups.get(row.ntid);
    if (group) group.push(row);
    else groups.set(row.ntid, [row]);
  }
  return groups;
}
