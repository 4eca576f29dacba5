import type { NoteId } from "../../core/db/ids";
import type { AnkiNoteField, AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../core/db/notetypes/noteLayout";
import { revealClozes } from "../../core/text/cloze";
import { withoutScripts } from "../../core/text/html";
import { removeSoundTags } from "../../core/text/removeSoundTags";
import { truncateText } from "../../core/text/truncateText";
import type { DailyCardItem } from "../cards/DailyCardItem";
import { plainLines } from "../render/plainLines";

/** A note, prepared for requests to the AI. */
export interface AiNote {
  readonly id: NoteId;
  readonly notetype: AnkiNotetype;
  /** Plain text by field name. */
  readonly texts: ReadonlyMap<string, string>;
}

/** Returns the fields with text, without pictures, sounds, videos, drawings and occlusion masks. */
export function textFieldsOf(notetype: AnkiNotetype): AnkiNoteField[] {
  const { editor, positions } = noteLayout(notetype);
  const pictureFields = editor === "occlusion" ? [positions.masks, positions.picture] : [];
  return notetype.flds.filter(
    ({ formatConfig }, position) =>
      !pictureFields.includes(position) &&
      !["image", "audio", "video", "imageOcclusion", "drawing"].includes(formatConfig.contentType),
  );
}

/** In characters. Some fields hold whole chapters, and the server limits the length of a request. */
const maxFieldLength = 4000;

const toText = (html: string) =>
  truncateText(
    plainLines(revealClozes(removeSoundTags(withoutScripts(html))))
      .replace(/\n{3,}/g, "\n\n")
      .trim(),
    maxFieldLength,
  );

export function aiNoteOf({ note, notetype, fieldValues }: DailyCardItem): AiNote {
  const textFields = textFieldsOf(notetype);
  const otherTexts = new Set(
    notetype.flds.flatMap((field, index) => (textFields.includes(field) ? [] : (note.flds[index] ?? []))),
  );
  const texts = [...fieldValues].map(
    ([name, html]) => [name, otherTexts.has(html) ? "" : toText(html)] as const,
  );
  return { id: note.id, notetype, texts: new Map(texts) };
}

/** Shortens a field's text to a sample that shows the AI what the cards are about. */
export const sampleOf = (text: string): string => truncateText(text, 400);

/** Whether the note has any text. The AI cannot use pictures and sounds. */
export const hasWords = ({ texts }: AiNote) => [...texts.values()].some((text) => /[\p{L}\p{N}]/u.test(text));
