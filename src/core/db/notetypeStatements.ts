import {
  type AnkiNoteField,
  type AnkiNotetype,
  type AnkiTemplate,
  ankiNotetypeJson,
  cardTemplateJson,
  noteFieldJson,
} from "./AnkiNotetype";
import { jsonBlob } from "./jsonBlob";
import type { SqlValue } from "./SqliteConnection";
import { insertSql } from "./Table";
import { fieldsTable, notetypesTable, templatesTable } from "./tables";

export interface Statement {
  readonly sql: string;
  readonly params: readonly SqlValue[];
}

const replacing = (...[table, columns]: Parameters<typeof insertSql>) =>
  insertSql(table, columns, "INSERT OR REPLACE");

const insertNotetype = replacing(notetypesTable, ["id", "name", "mtime_secs", "usn", "config"]);
const insertField = replacing(fieldsTable, ["ntid", "ord", "name", "config"]);
const insertTemplate = replacing(templatesTable, ["ntid", "ord", "name", "mtime_secs", "usn", "config"]);

/**
 * Puts a note type with its fields and templates into the collection, in the place of what is stored under its id.
 * All of them belong into one transaction.
 */
export function notetypeStatements(notetype: AnkiNotetype, { now }: { now: number }): Statement[] {
  const { id, name, usn, flds, tmpls } = notetype;
  const modified = notetype.mtimeSecs >= 1 ? notetype.mtimeSecs : Math.floor(now / 1000);
  const placeOf = (item: { ord: number }, index: number) => (item.ord < 0 ? index : item.ord);
  return [
    { sql: "DELETE FROM fields WHERE ntid = ?", params: [id] },
    { sql: "DELETE FROM templates WHERE ntid = ?", params: [id] },
    { sql: insertNotetype, params: [id, name, modified, usn, notetypeConfig(notetype)] },
    ...flds.map((field, index) => ({
      sql: insertField,
      params: [id, placeOf(field, index), field.name, fieldConfig(field)],
    })),
    ...tmpls.map((template, index) => ({
      sql: insertTemplate,
      params: [id, placeOf(template, index), template.name, modified, usn, templateConfig(template)],
    })),
  ];
}

// Each config leaves out what stands in columns and rows of its own.

function notetypeConfig(notetype: AnkiNotetype) {
  const { id, name, mtimeSecs, usn, flds, tmpls, ...config } = ankiNotetypeJson.write(notetype);
  return jsonBlob(config);
}

function fieldConfig(field: AnkiNoteField) {
  const { name, ord, formatConfig: format, ...config } = noteFieldJson.write(field);
  return jsonBlob({ ...config, format });
}

function templateConfig(template: AnkiTemplate) {
  const { name, ord, ...config } = cardTemplateJson.write(template);
  return jsonBlob(config);
}
