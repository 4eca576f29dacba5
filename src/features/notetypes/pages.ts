import type { NotetypeId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";

export const notetypeListPage = pageKey("notetypeList");
export const notetypeDetailPage = pageKey<{ notetypeId: NotetypeId }>("notetypeDetail");

/** Edits a note type, or creates one. Gives back the saved one. */
export const notetypeEditPage = pageKey<{ notetypeId?: NotetypeId }, NotetypeId>("notetypeEdit");
