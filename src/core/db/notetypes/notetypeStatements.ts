import { inSeconds } from "../engine/inSeconds";
import { jsonBlob } from "../engine/jsonBlob";
import { insertStatement, type Statement } from "../engine/TableRow";
import { fieldsTable, notetypesTable, templatesTable } from "../tables";
import {
  type AnkiNoteField,
  type AnkiNotetype,
  type AnkiTemplate,
  ankiNotetypeJson,
  cardTemplateJson,
  noteFieldJson,
} from "./AnkiNotetype";

/**
 * Statements that store a note type with its fields and templates, and replace those with its id. Run them in
 * one transaction. They fail if two templates have the same number.
 */
export function notetypeStatements(notetype: AnkiNotetype, { now }: { now: number }): Statement[] {
  const { id, name, usn, flds, tmpls } = notetype;
  const mtimeSecs = notetype.mtimeSecs >= 1 ? notetype.mtimeSecs : inSeconds(now);
  return [
    { sql: "DELETE FROM fields WHERE ntid = ?", params: [id] },
    { sql: "DELETE FROM templates WHERE ntid = ?", params: [id] },
    insertStatement(
      notetypesTable,
      { id, name, mtimeSecs, usn, config: notetypeConfig(notetype) },
      "INSERT OR REPLACE",
    ),
    // The texts of a note are stored in this order.
    ...flds.map((field, ord) =>
      insertStatement(fieldsTable, { ntid: id, ord, name: field.name, config: fieldConfig(field) }),
    ),
    ...tmpls.map((template, index) => {
      const ord = template.ord < 0 ? index : template.ord;
      const config = templateConfig(template);
      return insertStatement(templatesTable, { ntid: id, ord, name: template.name, mtimeSecs, usn, config });
    }),
  ];
}

// The configs omit what has its own columns or rows.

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
