/*
 * Creates the deck import page's key once, for importers to share.
 */
import { pageKey } from "../../core/ui/navigator/Navigator";

export const deckImportPage = pageKey("deckImport");
