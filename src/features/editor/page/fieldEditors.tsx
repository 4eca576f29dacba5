import type { ComponentType } from "react";
import type { FieldContentType } from "../../../core/db/notetypes/AnkiNotetype";
import { AudioFieldEditor } from "../capture/AudioFieldEditor";
import { ImageFieldEditorItem } from "../capture/ImageFieldEditorItem";
import { mediaInsertions } from "../capture/mediaInsertions";
import type { FieldEditorProps, FieldInsertion } from "../FieldEditorProps";

/** Fields of these kinds have an editor of their own. All others are written as text. */
export const fieldEditors: Partial<Record<FieldContentType, ComponentType<FieldEditorProps>>> = {
  image: ImageFieldEditorItem,
  audio: AudioFieldEditor,
};

/** What the bar on the keyboard puts into a text, besides formatting and formulas. */
export const fieldInsertions: readonly FieldInsertion[] = mediaInsertions;
