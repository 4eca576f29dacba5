import type { ReactNode } from "react";
import type { AnkiNoteField } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import type { Navigator } from "../../core/ui/navigator/Navigator";

/**
 * What the editor of a field gets. It keeps no copy of the value: whatever the learner does is reported at once, as the
 * whole new value, and comes back as the next one. What it did not change stays as it was, byte for byte; opening a
 * field reports nothing.
 */
export interface FieldEditorProps<Value = string> {
  readonly value: Value;
  readonly onChange: (value: Value) => void;
  /** Its name, options and font. */
  readonly field: AnkiNoteField;
  /** How the field is called on the page, for those who do not see it. */
  readonly label: string;
}

/** A picture with the masks over it: two fields of one note, each as it is stored. */
interface MaskedPicture {
  readonly picture: string;
  readonly masks: string;
}

export interface OcclusionEditorProps extends Pick<FieldEditorProps<MaskedPicture>, "value" | "onChange"> {
  /** Of masks that have a card with its schedule. */
  readonly takenNumbers: readonly number[];
}

/**
 * Something that the bar on the keyboard puts at the cursor of a text: a picture, a recording, a passage to read aloud, the words of a photo.
 * It asks the learner what it has to know and gives the HTML to insert; nothing when the learner thinks better of it.
 */
export interface FieldInsertion {
  readonly icon: ReactNode;
  readonly label: Text;
  /** Words that were said take the place of selected ones, and stand apart from those before them. */
  readonly isSpeech?: boolean;
  /** Whether this field takes it. */
  isOffered(field: AnkiNoteField): boolean;
  insert(use: {
    navigator: Navigator;
    field: AnkiNoteField;
    /** The present text of the field. */
    value: string;
    /** The words that are selected, or else all of them. */
    words: string;
  }): Promise<string | undefined>;
}
