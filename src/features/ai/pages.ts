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

/** Another look for a card template; `ord` is that of the template or of a card. */
export const templateBeautifyPage = pageKey<{ readonly notetypeId: NotetypeId; readonly ord: number }>(
  "templateBeautify",
);
