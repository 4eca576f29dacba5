import type { NoteId } from "../../core/db/ids";
import type { AnkiNoteField, AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { revealClozes } from "../../core/text/cloze";
import { withoutScripts } from "../../core/text/html";
import { removeSoundTags } from "../../core/text/removeSoundTags";
import { plainLines } from "../anki/domain/render/plainLines";
import type { DailyCardItem } from "../cards/DailyCardItem";

/** A note as an AI gets to know it. */
export interface AiNote {
  readonly id: NoteId;
  readonly notetype: AnkiNotetype;
  /** Plain text, by field. */
  readonly texts: ReadonlyMap<string, string>;
}

/** It holds words, and nothing that only a card can show. */
export const isTextField = ({ tag, formatConfig }: AnkiNoteField) =>
  tag !== 0 &&
  tag !== 1 &&
  !["image", "audio", "video", "imageOcclusion", "drawing"].includes(formatConfig.contentType);

const toText = (html: string) =>
  plainLines(revealClozes(removeSoundTags(withoutScripts(html))))
    .replace(/\n{3,}/g, "\n\n")
    .trim();

export function aiNoteOf({ note, notetype, fieldValues }: DailyCardItem): AiNote {
  const unread = new Set(
    notetype.flds.flatMap((field, index) => (isTextField(field) ? [] : (note.flds[index] ?? []))),
  );
  const texts = [...fieldValues].map(([name, html]) => [name, unread.has(html) ? "" : toText(html)] as const);
  return { id: note.id, notetype, texts: new Map(texts) };
}

/** A card that only shows pictures, or only speaks, says nothing to a model that reads. */
export const hasWords = ({ texts }: AiNote) => [...texts.values()].some((text) => /[\p{L}\p{N}]/u.test(text));
