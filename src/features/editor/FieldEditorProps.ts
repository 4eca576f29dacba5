import type { ReactNode } from "react";
import type { AnkiNoteField } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import type { Navigator } from "../../core/ui/navigator/Navigator";

/**
 * The props of a field's editor. It is a controlled component: `onChange` gets the whole new value after each
 * change, and never on opening. Parts that the learner has not edited must stay the same, byte for byte.
 */
export interface FieldEditorProps<Value = string> {
  readonly value: Value;
  readonly onChange: (value: Value) => void;
  /** The field's name, options and font. */
  readonly field: AnkiNoteField;
  /** The field's name for screen readers. */
  readonly label: string;
}

/** A picture and its masks, which are two fields of a note. */
interface MaskedPicture {
  readonly picture: string;
  readonly masks: string;
}

export interface OcclusionEditorProps extends Pick<FieldEditorProps<MaskedPicture>, "value" | "onChange"> {
  /** The numbers of masks that have cards with schedules. */
  readonly takenNumbers: readonly number[];
}

/** A toolbar button that inserts something at the cursor, such as a picture or the text of a photo. */
export interface FieldInsertion {
  readonly icon: ReactNode;
  readonly label: Text;
  /** Dictated text replaces the selection, and gets spaces around it where needed. */
  readonly isSpeech?: boolean;
  /** Whether the field accepts it. */
  isOffered(field: AnkiNoteField): boolean;
  insert(use: {
    navigator: Navigator;
    field: AnkiNoteField;
    /** The field's current text. */
    value: string;
    /** The selected words, or else all words. */
    words: string;
  }): Promise<string | undefined>;
}
