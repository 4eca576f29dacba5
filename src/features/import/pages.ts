import { pageKey } from "../../core/ui/Navigator";

export const deckImportPage = pageKey("deckImport");
