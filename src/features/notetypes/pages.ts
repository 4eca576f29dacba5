import type { NotetypeId } from "../../core/db/ids";
import type { AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { pageKey } from "../../core/ui/navigator/Navigator";

export const notetypeListPage = pageKey("notetypeList");
export const notetypeDetailPage = pageKey<{ notetypeId: NotetypeId }>("notetypeDetail");

/** Edits a note type, or creates one. Gives back the saved one. */
export const notetypeEditPage = pageKey<{ notetypeId?: NotetypeId }, NotetypeId>("notetypeEdit");

/** The card templates of all note types, or of one. */
export const templateListPage = pageKey<{ notetypeId?: NotetypeId }>("templateList");
export const templateDetailPage = pageKey<{ notetypeId: NotetypeId; ord: number }>("templateDetail");

/** Edits a card template, or makes a new one for the note type. Gives back the saved one. */
export const templateEditPage = pageKey<{ notetypeId: NotetypeId; ord?: number }, AnkiTemplate>(
  "templateEdit",
);
