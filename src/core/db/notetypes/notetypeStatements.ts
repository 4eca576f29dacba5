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
 * Puts a note type with its fields and templates into the collection, in the place of what is stored under its id.
 * All of them belong into one transaction. Two templates of one number make it fail.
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
    // Notes keep their texts in the order of this list.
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
