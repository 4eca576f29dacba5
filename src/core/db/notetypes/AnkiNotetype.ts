import {
  type JsonMap,
  jsonAnything,
  jsonBoolean,
  jsonId,
  jsonInteger,
  jsonList,
  jsonMap,
  jsonObject,
  jsonOneOf,
  jsonText,
  named,
  required,
} from "../../text/JsonCodec";
import type { DeckId, NotetypeId } from "../ids";

/** Which built-in note type this is, or was derived from. */
export const StockKind = {
  none: 0,
  basic: 1,
  typeAnswer: 2,
  cloze: 3,
  optionalReversed: 4,
  reversed: 5,
  imageOcclusion: 6,
  choice: 8,
  typeToCompare: 9,
} as const;

const fieldContentTypes = [
  "richText",
  "plainText",
  "markdown",
  "image",
  "audio",
  "video",
  "imageOcclusion",
  "latex",
  "code",
  "drawing",
  "phonetic",
  "cloze",
] as const;
export type FieldContentType = (typeof fieldContentTypes)[number];

export interface FieldFormatConfig {
  readonly contentType: FieldContentType;
  readonly singleMediaOnly: boolean;
  readonly placeholder: string;
  readonly allowRecord: boolean;
  readonly allowTts: boolean;
  readonly codeLanguage: string;
  readonly codeShowLineNumbers: boolean;
  readonly latexDisplayMode: boolean;
  readonly drawingGridType: string;
}

export interface AnkiNoteField {
  readonly name: string;
  readonly ord: number;
  readonly id?: number;
  readonly description: string;
  readonly excludeFromSearch: boolean;
  readonly plainText: boolean;
  readonly collapsed: boolean;
  readonly preventDeletion: boolean;
  /** The field's role in image occlusion notes: 0 occlusions, 1 image, 2 header, 3 back extra, 4 comments. */
  readonly tag?: number;
  readonly font: string;
  readonly size: number;
  readonly rtl: boolean;
  readonly sticky: boolean;
  readonly media: readonly string[];
  readonly formatConfig: FieldFormatConfig;
}

export interface AnkiTemplate {
  readonly name: string;
  readonly ord: number;
  readonly qfmt: string;
  readonly afmt: string;
  readonly bqfmt: string;
  readonly bafmt: string;
  readonly did?: DeckId;
  readonly browserFontName: string;
  readonly browserFontSize: number;
  readonly id?: number;
  readonly preventDeletion: boolean;
  readonly originalStockKind: number;
}

export interface AnkiNotetype {
  readonly id: NotetypeId;
  readonly name: string;
  /** 0 standard, 1 cloze. */
  readonly type: number;
  readonly mtimeSecs: number;
  readonly usn: number;
  readonly sortf: number;
  readonly did?: DeckId;
  readonly css: string;
  readonly latexPre: string;
  readonly latexPost: string;
  readonly latexsvg: boolean;
  readonly originalStockKind: number;
  readonly preventDeletion: boolean;
  readonly req: readonly unknown[];
  readonly flds: readonly AnkiNoteField[];
  readonly tmpls: readonly AnkiTemplate[];
  readonly tags: readonly string[];
  readonly originalId?: number;
  /**
   * The version of its author that was imported last, as JSON. The next import compares it with both others to tell
   * the author's changes from the learner's.
   */
  readonly imported?: JsonMap;
}

const defaultLatexPre = [
  "\\documentclass[12pt]{article}",
  "\\special{papersize=3in,5in}",
  "\\usepackage{amssymb}",
  "\\begin{document}",
].join("\n");
const defaultLatexPost = "\\end{document}";

export const defaultFieldFormat: FieldFormatConfig = {
  contentType: "richText",
  singleMediaOnly: true,
  placeholder: "",
  allowRecord: true,
  allowTts: true,
  codeLanguage: "javascript",
  codeShowLineNumbers: true,
  latexDisplayMode: false,
  drawingGridType: "blank",
};

export function noteField(
  parts: Pick<AnkiNoteField, "name" | "ord"> & Partial<AnkiNoteField>,
): AnkiNoteField {
  return {
    description: "",
    excludeFromSearch: false,
    plainText: false,
    collapsed: false,
    preventDeletion: false,
    font: "Arial",
    size: 20,
    rtl: false,
    sticky: false,
    media: [],
    formatConfig: defaultFieldFormat,
    ...parts,
  };
}

/** A field or template that the learner creates has the time as its id, in microseconds. */
export const newPartId = (now: number, ord: number) => now * 1000 + ord;

/** Whether the learner has created it. Those of other programs have ids with more digits, or none. */
export const isOwnPart = ({ id = 0 }: AnkiNoteField | AnkiTemplate) => id > 1e15 && id < 1e16;

export function cardTemplate(
  parts: Pick<AnkiTemplate, "name" | "ord" | "qfmt" | "afmt"> & Partial<AnkiTemplate>,
): AnkiTemplate {
  return {
    bqfmt: "",
    bafmt: "",
    browserFontName: "",
    browserFontSize: 0,
    preventDeletion: false,
    originalStockKind: StockKind.none,
    ...parts,
  };
}

export function ankiNotetype(
  parts: Pick<AnkiNotetype, "id" | "name" | "flds" | "tmpls"> & Partial<AnkiNotetype>,
): AnkiNotetype {
  return {
    type: 0,
    mtimeSecs: 0,
    usn: -1,
    sortf: 0,
    css: "",
    latexPre: defaultLatexPre,
    latexPost: defaultLatexPost,
    latexsvg: false,
    originalStockKind: StockKind.none,
    preventDeletion: false,
    req: [],
    tags: [],
    ...parts,
  };
}

export const fieldFormatJson = jsonObject((parts) => ({ ...defaultFieldFormat, ...parts }), {
  contentType: jsonOneOf(fieldContentTypes),
  singleMediaOnly: jsonBoolean,
  placeholder: jsonText,
  allowRecord: jsonBoolean,
  allowTts: jsonBoolean,
  codeLanguage: jsonText,
  codeShowLineNumbers: jsonBoolean,
  latexDisplayMode: jsonBoolean,
  drawingGridType: jsonText,
});

export const noteFieldJson = jsonObject(noteField, {
  name: required(jsonText),
  ord: required(jsonInteger),
  id: jsonInteger,
  description: jsonText,
  excludeFromSearch: jsonBoolean,
  plainText: jsonBoolean,
  collapsed: jsonBoolean,
  preventDeletion: jsonBoolean,
  tag: jsonInteger,
  font: jsonText,
  size: jsonInteger,
  rtl: jsonBoolean,
  sticky: jsonBoolean,
  media: jsonList(jsonText),
  formatConfig: fieldFormatJson,
});

export const cardTemplateJson = jsonObject(cardTemplate, {
  name: required(jsonText),
  ord: required(jsonInteger),
  qfmt: required(jsonText),
  afmt: required(jsonText),
  bqfmt: jsonText,
  bafmt: jsonText,
  did: jsonId<DeckId>(),
  browserFontName: named("bfont", jsonText),
  browserFontSize: named("bsize", jsonInteger),
  id: jsonInteger,
  preventDeletion: jsonBoolean,
  originalStockKind: jsonInteger,
});

export const ankiNotetypeJson = jsonObject(ankiNotetype, {
  id: required(jsonId<NotetypeId>()),
  name: required(jsonText),
  type: jsonInteger,
  mtimeSecs: jsonInteger,
  usn: jsonInteger,
  sortf: jsonInteger,
  did: jsonId<DeckId>(),
  css: jsonText,
  latexPre: jsonText,
  latexPost: jsonText,
  latexsvg: jsonBoolean,
  originalStockKind: jsonInteger,
  preventDeletion: jsonBoolean,
  req: jsonList(jsonAnything),
  flds: required(jsonList(noteFieldJson)),
  tmpls: required(jsonList(cardTemplateJson)),
  tags: jsonList(jsonText),
  originalId: jsonInteger,
  imported: jsonMap,
});
