import {
  type AnkiNoteField,
  type AnkiNotetype,
  type AnkiTemplate,
  ankiNotetypeJson,
  cardTemplateJson,
  noteFieldJson,
} from "./AnkiNotetype";
import { inSeconds } from "./engine/inSeconds";
import { jsonBlob } from "./engine/jsonBlob";
import type { Table } from "./engine/Table";
import { insertStatement, type Statement, type TableRow } from "./engine/TableRow";
import { fieldsTable, notetypesTable, templatesTable } from "./tables";

/**
 * Puts a note type with its fields and templates into the collection, in the place of what is stored under its id.
 * All of them belong into one transaction.
 */
export function notetypeStatements(notetype: AnkiNotetype, { now }: { now: number }): Statement[] {
  const { id, name, usn, flds, tmpls } = notetype;
  const mtimeSecs = notetype.mtimeSecs >= 1 ? notetype.mtimeSecs : inSeconds(now);
  const part = (item: { name: string; ord: number }, index: number) => ({
    ntid: id,
    ord: item.ord < 0 ? index : item.ord,
    name: item.name,
  });
  return [
    { sql: "DELETE FROM fields WHERE ntid = ?", params: [id] },
    { sql: "DELETE FROM templates WHERE ntid = ?", params: [id] },
    replace(notetypesTable, { id, name, mtimeSecs, usn, config: notetypeConfig(notetype) }),
    ...flds.map((field, index) =>
      replace(fieldsTable, { ...part(field, index), config: fieldConfig(field) }),
    ),
    ...tmpls.map((template, index) =>
      replace(templatesTable, { ...part(template, index), mtimeSecs, usn, config: templateConfig(template) }),
    ),
  ];
}

const replace = <Of extends Table>(table: Of, row: Partial<TableRow<Of>>) =>
  insertStatement(table, row, "INSERT OR REPLACE");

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
