import type { NotetypeId } from "../../core/db/ids";
import type { AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { pageKey } from "../../core/ui/navigator/Navigator";

export const notetypeListPage = pageKey("notetypeList");
export const notetypeDetailPage = pageKey<{ notetypeId: NotetypeId }>("notetypeDetail");

/** Creates or edits a note type. Returns its id. */
export const notetypeEditPage = pageKey<{ notetypeId?: NotetypeId }, NotetypeId>("notetypeEdit");

/** Lists the card templates of all note types, or of one. */
export const templateListPage = pageKey<{ notetypeId?: NotetypeId }>("templateList");
export const templateDetailPage = pageKey<{ notetypeId: NotetypeId; ord: number }>("templateDetail");

/** Creates or edits a card template of the note type. Returns the saved one. */
export const templateEditPage = pageKey<{ notetypeId: NotetypeId; ord?: number }, AnkiTemplate>(
  "templateEdit",
);
