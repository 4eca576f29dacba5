import type { AnkiNote } from "../../core/db/AnkiNote";
import type { DeckId, NotetypeId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";

interface AiSmartCardParams {
  /** The deck for the new cards. */
  readonly deckId?: DeckId;
}

/** Makes cards from a text, a photo or a document. Returns whether any were saved. */
export const aiSmartCardPage = pageKey<AiSmartCardParams, boolean>("aiSmartCard");

/** Lists the drafts to edit, delete or save. Returns whether any were saved. */
export const aiCardPreviewPage = pageKey<AiSmartCardParams, boolean>("aiCardPreview");

export interface TemplateBeautifyParams {
  readonly notetypeId: NotetypeId;
  /** Of the template, or of one of its cards. */
  readonly ord: number;
  /** The note of the card from which the learner comes. The AI sees it, and the preview starts with it. */
  readonly note?: AnkiNote;
}

/** Redesigns a card template with AI. */
export const templateBeautifyPage = pageKey<TemplateBeautifyParams>("templateBeautify");
