import type { AnkiNote } from "../../core/db/AnkiNote";
import type { DeckId, NotetypeId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";

interface AiSmartCardParams {
  /** Where the cards are to go. */
  readonly deckId?: DeckId;
}

/** Makes cards of a text, a photo or a document. True when some were saved. */
export const aiSmartCardPage = pageKey<AiSmartCardParams, boolean>("aiSmartCard");

/** The cards that AI has drafted, to mend, throw away or save. True when some were saved. */
export const aiCardPreviewPage = pageKey<AiSmartCardParams, boolean>("aiCardPreview");

export interface TemplateBeautifyParams {
  readonly notetypeId: NotetypeId;
  /** Of the template, or of a card. */
  readonly ord: number;
  /** Of the card from which the learner comes: the look is designed with it, and first seen on it. */
  readonly note?: AnkiNote;
}

/** Another look for a card template. */
export const templateBeautifyPage = pageKey<TemplateBeautifyParams>("templateBeautify");
