import type { CollectionReader } from "../../../core/db/engine/AppDatabase";
import type { DeckId, NotetypeId } from "../../../core/db/ids";
import {
  type AnkiNoteField,
  type AnkiNotetype,
  type AnkiTemplate,
  ankiNotetype,
  cardTemplate,
  newPartId,
  noteField,
  StockKind,
} from "../../../core/db/notetypes/AnkiNotetype";
import {
  AnkiNotetypeRepository,
  type EditedField,
  editedNotetype,
  type NotetypeEdit,
} from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { countEmptiedCards } from "../../../core/db/notetypes/emptyQuestions";
import { countLostTexts } from "../../../core/db/notetypes/remapNotes";
import { renameFieldsInTemplates } from "../../../core/db/notetypes/renameFieldsInTemplates";
import type { Language, Text } from "../../../core/text/Text";
import { findTemplateTags } from "../../../core/text/templateTags";
import { fieldLabel } from "../fieldDisplayLabel";
import {
  fieldDescription,
  notetypeDisplayName,
  templateDisplayName,
  templateWords,
} from "../notetypeDisplayName";
import { texts } from "./texts";

/** A field on the edit page. */
export interface FormField extends EditedField {
  /** Identifies the field in the form, because not all fields have ids. */
  readonly key: number;
}

/** The state of the edit page. */
export interface NotetypeForm {
  /** The stored note type. `undefined` for a new one. */
  readonly before?: AnkiNotetype;
  readonly name: string;
  readonly isCloze: boolean;
  readonly did?: DeckId;
  readonly originalStockKind: number;
  readonly fields: readonly FormField[];
  /** The key of the field by which notes are sorted. */
  readonly sortKey?: number;
  /** Copied from another note type. */
  readonly copiedType?: Pick<AnkiNotetype, "type" | "css" | "tmpls">;
}

/** The name as the form shows it: translated, until the learner changes it. */
export const shownName = ({ before, name }: NotetypeForm): Text =>
  before?.name === name ? notetypeDisplayName(before) : { zh: name, en: name };

const defaultCss =
  ".card {\n  font-family: arial;\n  font-size: 20px;\n  text-align: center;\n  color: black;\n  background-color: white;\n}\n";

let lastKey = 0;
function formField(field: EditedField): FormField {
  lastKey += 1;
  return { ...field, key: lastKey };
}

const newField = (name: string, ord: number, now: number) =>
  formField({ field: noteField({ name, ord, id: newPartId(now, ord) }) });

export function newNotetypeForm(now: number): NotetypeForm {
  const fields = [newField("Front", 0, now), newField("Back", 1, now)];
  return { name: "", isCloze: false, originalStockKind: StockKind.none, fields, sortKey: fields[0]!.key };
}

export function editNotetypeForm(before: AnkiNotetype): NotetypeForm {
  const { name, did, originalStockKind, sortf } = before;
  const fields = before.flds.map((field, origin) =>
    formField({ field, origin, nameInTemplates: field.name }),
  );
  return {
    before,
    name,
    isCloze: before.type === 1,
    did,
    originalStockKind,
    fields,
    sortKey: fields[sortf]?.key,
  };
}

export function withNewField(form: NotetypeForm, { now, language }: { now: number; language: Language }) {
  const names = new Set(form.fields.map(({ field }) => field.name));
  let number = form.fields.length + 1;
  while (names.has(texts.newFieldName(number)[language])) number += 1;
  const field = newField(texts.newFieldName(number)[language], form.fields.length, now);
  return { ...form, fields: [...form.fields, field] };
}

export function withField(form: NotetypeForm, key: number, change: Partial<AnkiNoteField>): NotetypeForm {
  const fields = form.fields.map((each) =>
    each.key === key ? { ...each, field: { ...each.field, ...change } } : each,
  );
  return { ...form, fields };
}

export const withoutField = (form: NotetypeForm, key: number): NotetypeForm => ({
  ...form,
  fields: form.fields.filter((field) => field.key !== key),
});

/** Copies the fields and templates of another note type. Texts of existing notes keep their positions. */
export function withCopyOf(
  form: NotetypeForm,
  source: AnkiNotetype,
  { now, language }: { now: number; language: Language },
): NotetypeForm {
  // Fields keep their texts, and templates their cards. By their ids, an update of the deck finds both.
  const stored = form.before?.flds ?? [];
  const fields = source.flds.map((field, ord) =>
    formField({
      field: {
        ...field,
        ord,
        id: stored[ord]?.id ?? newPartId(now, ord),
        // Built-in names are translated, because the learner's own note types are not.
        name: fieldLabel(source, field.name)[language],
        description: fieldDescription(source, field)[language],
      },
      origin: ord < stored.length ? ord : undefined,
      nameInTemplates: field.name,
    }),
  );
  const tmpls = source.tmpls.map((template) => ({
    ...template,
    name: templateDisplayName(source, template)[language],
    qfmt: templateWords(template.qfmt)[language],
    afmt: templateWords(template.afmt)[language],
    id: form.before?.tmpls.find(({ ord }) => ord === template.ord)?.id,
    preventDeletion: false,
  }));
  return {
    ...form,
    isCloze: source.type === 1,
    originalStockKind: source.originalStockKind,
    fields,
    sortKey: (fields[source.sortf] ?? fields[0])?.key,
    copiedType: { type: source.type, css: source.css, tmpls },
  };
}

/** Why the form cannot be saved, by the place to correct. */
export interface FormErrors {
  readonly name?: Text;
  readonly isCloze?: Text;
  readonly fields: ReadonlyMap<number, Text>;
}

export function formErrors(form: NotetypeForm): FormErrors {
  const names = form.fields.map(({ field }) => field.name.trim());
  const fields = new Map<number, Text>();
  for (const { key, field, nameInTemplates } of form.fields) {
    const name = field.name.trim();
    // Imported note types may have names that are invalid here, and must still be editable.
    if (name === nameInTemplates) continue;
    if (!name) fields.set(key, texts.fieldNeedsName);
    else if (/[{}:"]|^[#^/]/.test(name)) fields.set(key, texts.fieldNameSigns);
    else if (names.indexOf(name) !== names.lastIndexOf(name)) fields.set(key, texts.fieldNameTaken(name));
  }
  return {
    name: form.name.trim() ? undefined : texts.notetypeNeedsName,
    isCloze: clozeError(form),
    fields,
  };
}

/** Returns the error to show first. */
export const firstError = ({ name, isCloze, fields }: FormErrors): Text | undefined =>
  name ?? isCloze ?? fields.values().next().value;

/** Checks that a change of the cloze mode agrees with the templates. */
function clozeError({ isCloze, copiedType, before }: NotetypeForm): Text | undefined {
  const source = copiedType ?? before;
  if (!source || (source.type === 1) === isCloze || source.tmpls.some(asksForBlanks) === isCloze)
    return undefined;
  return isCloze ? texts.noClozeTemplate : texts.clozeTemplate;
}

const asksForBlanks = ({ qfmt }: AnkiTemplate) =>
  findTemplateTags(qfmt).some(({ kind, value }) => kind === "replacement" && /(^|:)\s*cloze\s*:/.test(value));

const sortField = ({ fields, sortKey }: NotetypeForm) =>
  Math.max(
    0,
    fields.findIndex(({ key }) => key === sortKey),
  );

const savedFields = ({ fields }: NotetypeForm): EditedField[] =>
  fields.map(({ key, ...edited }) => ({
    ...edited,
    field: { ...edited.field, name: edited.field.name.trim() },
  }));

/** Returns the changes of an existing note type, to store them. */
export function notetypeEdit(form: NotetypeForm & { before: AnkiNotetype }): NotetypeEdit {
  const { before, did, originalStockKind, copiedType } = form;
  const changes = {
    name: form.name.trim(),
    type: form.isCloze ? 1 : 0,
    did,
    originalStockKind,
    sortf: sortField(form),
    ...(copiedType?.css && { css: copiedType.css }),
  };
  return { before, changes, fields: savedFields(form), templates: copiedType?.tmpls };
}

/** Returns the new note type for a form without `before`. */
export function newNotetype(form: NotetypeForm, now: number): AnkiNotetype {
  const fields = savedFields(form);
  const newNames = new Map(
    fields.flatMap(({ field, nameInTemplates }) => (nameInTemplates ? [[nameInTemplates, field.name]] : [])),
  );
  const copiedTemplates = renameFieldsInTemplates(form.copiedType?.tmpls ?? [], newNames);
  return ankiNotetype({
    id: now as NotetypeId,
    name: form.name.trim(),
    type: form.isCloze ? 1 : 0,
    sortf: sortField(form),
    did: form.did,
    css: form.copiedType?.css || defaultCss,
    originalStockKind: form.originalStockKind,
    flds: fields.map(({ field }, ord) => ({ ...field, ord })),
    tmpls: copiedTemplates.length
      ? copiedTemplates
      : [
          firstTemplate(
            fields.map(({ field }) => field.name),
            form.isCloze,
          ),
        ],
  });
}

/** The first field is the question. The back shows all the others. */
function firstTemplate([first = "", ...others]: readonly string[], isCloze: boolean): AnkiTemplate {
  const rest = others.map((name) => `{{${name}}}`).join("<br>\n");
  const question = isCloze ? `{{cloze:${first}}}` : `{{${first}}}`;
  const answer = isCloze ? `${question}<br>\n${rest}` : `{{FrontSide}}<hr id=answer>\n${rest}`;
  return cardTemplate({ name: "Card 1", ord: 0, qfmt: question, afmt: answer });
}

/** What the learner would lose by saving the form. */
export interface Losses {
  /** Notes that would lose the text of a field. */
  readonly notes: number;
  /** Removed fields, if there are such notes. Another one may cost the same notes more text. */
  readonly fields: number;
  readonly cards: number;
  /** Remaining cards whose front would be empty. */
  readonly questions: number;
  /** AI looks of templates that would be replaced. */
  readonly looks: number;
}

const noLosses: Losses = { notes: 0, fields: 0, cards: 0, questions: 0, looks: 0 };

export const isMoreThan = (losses: Losses, agreedLosses = noLosses): boolean =>
  (Object.keys(losses) as (keyof Losses)[]).some((what) => losses[what] > agreedLosses[what]);

export async function lossesOf(reader: CollectionReader, form: NotetypeForm): Promise<Losses> {
  const { before, copiedType } = form;
  if (!before) return noLosses;
  const origins = form.fields.map(({ origin }) => origin);
  const removedFields = before.flds.filter((_, position) => !origins.includes(position)).length;
  const notes = removedFields ? await countLostTexts(reader, before.id, origins) : 0;
  const next = copiedType && { type: form.isCloze ? 1 : 0, tmpls: copiedType.tmpls };
  const edit = notetypeEdit({ ...form, before });
  const changed = editedNotetype(before, edit);
  return {
    notes,
    fields: notes > 0 ? removedFields : 0,
    cards: next ? await AnkiNotetypeRepository.countCardsWithoutTemplate(reader, before, next) : 0,
    looks: copiedType ? await countLooks(reader, before.id) : 0,
    questions:
      removedFields || copiedType ? await countEmptiedCards(reader, before, { ...changed, origins }) : 0,
  };
}

async function countLooks(reader: CollectionReader, id: NotetypeId): Promise<number> {
  const [row] = await reader.runSelect<{ count: number }>(
    "SELECT count(*) AS count FROM template_beautify_configs WHERE ntid = ? AND is_enabled",
    [id],
  );
  return row?.count ?? 0;
}
