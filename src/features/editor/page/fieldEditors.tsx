import type { ComponentType } from "react";
import type { FieldContentType } from "../../../core/db/notetypes/AnkiNotetype";
import { AudioFieldEditor } from "../capture/AudioFieldEditor";
import { ImageFieldEditorItem } from "../capture/ImageFieldEditorItem";
import { mediaInsertions } from "../capture/mediaInsertions";
import type { FieldEditorProps, FieldInsertion } from "../FieldEditorProps";

/** The content types with an editor of their own. All others use the text editor. */
export const fieldEditors: Partial<Record<FieldContentType, ComponentType<FieldEditorProps>>> = {
  image: ImageFieldEditorItem,
  audio: AudioFieldEditor,
};

/** The toolbar's buttons that insert something, besides formatting and formulas. */
export const fieldInsertions: readonly FieldInsertion[] = mediaInsertions;
