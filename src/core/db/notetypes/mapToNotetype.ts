/*
 * Combines the rows of a note type, its fields and its templates into one object. Each row's
 * settings blob is spread first, so the columns written after it win over equal keys. An error
 * thrown while reading any row reaches the one catch in `mapToNotetype`, so a type is read whole
 * or left out; only a malformed field format is replaced by a default.
 */
import { AppLogger } from "../../AppLogger";
import { isJsonMap, type JsonMap } from "../../text/JsonCodec";
import { readJsonBlob } from "../engine/jsonBlob";
import type { TableRow } from "../engine/TableRow";
import type { fieldsTable, notetypesTable, templatesTable } from "../tables";
import {
  type AnkiNoteField,
  type AnkiNotetype,
  type AnkiTemplate,
  ankiNotetypeJson,
  cardTemplateJson,
  defaultFieldFormat,
  type FieldFormatConfig,
  fieldFormatJson,
  noteFieldJson,
} from "./AnkiNotetype";

export type NotetypeRow = TableRow<typeof notetypesTable>;
export type FieldRow = TableRow<typeof fieldsTable>;
export type TemplateRow = TableRow<typeof templatesTable>;

/** Builds a note type from its rows. Returns `undefined` if they cannot be read. */
export function mapToNotetype(
  { id, name, mtimeSecs, usn, config }: NotetypeRow,
  fields: readonly FieldRow[],
  templates: readonly TemplateRow[],
): AnkiNotetype | undefined {
  try {
    const settings = readJsonBlob(config);
    const notetype = ankiNotetypeJson.read({
      ...settings,
      id,
      name,
      mtimeSecs,
      usn,
      tags: asTexts(settings.tags),
      flds: [],
      tmpls: [],
    });
    // Rows keep the order given and are not sorted by `ord`. Other code, such as `fieldPositions`,
    // takes the array index as the position, so callers must pass fields in order.
    return {
      ...notetype,
      flds: fields.map(mapFieldRow),
      tmpls: templates.map((template) => mapTemplateRow(template, settings)),
    };
  } catch (error) {
    AppLogger.warning(`[Notetypes] ${id} "${name}" cannot be read and is left out`, error);
    return undefined;
  }
}

function mapFieldRow({ name, ord, config }: FieldRow): AnkiNoteField {
  const settings = readJsonBlob(config);
  // The null keeps the format out of this read, so a bad one cannot fail the whole type.
  const field = noteFieldJson.read({
    ...settings,
    name,
    ord,
    media: asTexts(settings.media),
    formatConfig: null,
  });
  return { ...field, formatConfig: fieldFormat(settings) };
}

/** If the template does not name its stock kind, the note type's applies. */
function mapTemplateRow({ name, ord, config }: TemplateRow, notetype: JsonMap): AnkiTemplate {
  const settings = readJsonBlob(config);
  return cardTemplateJson.read({
    ...settings,
    name,
    ord,
    qfmt: settings.qfmt ?? "",
    afmt: settings.afmt ?? "",
    originalStockKind: settings.originalStockKind ?? notetype.originalStockKind,
    preventDeletion: settings.preventDeletion ?? notetype.preventDeletion,
  });
}

function fieldFormat({ format, plainText }: JsonMap): FieldFormatConfig {
  if (isJsonMap(format)) {
    try {
      return fieldFormatJson.read(format);
    } catch {
      return defaultFieldFormat;
    }
  }
  // Reached only without a format map; a map that fails to read ignores `plainText`.
  return plainText === true ? { ...defaultFieldFormat, contentType: "plainText" } : defaultFieldFormat;
}

const asTexts = (list: unknown) => (Array.isArray(list) ? list.map(String) : list);
