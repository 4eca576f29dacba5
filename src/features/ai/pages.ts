import type { DeckId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";

interface AiSmartCardParams {
  /** Where the cards are to go. */
  readonly deckId?: DeckId;
}

/** Makes cards of a text, a photo or a document. True when some were saved. */
export const aiSmartCardPage = pageKey<AiSmartCardParams, boolean>("aiSmartCard");

/** The cards that AI has drafted, to mend, throw away or save. True when some were saved. */
export const aiCardPreviewPage = pageKey<AiSmartCardParams, boolean>("aiCardPreview");
