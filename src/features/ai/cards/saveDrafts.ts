import type { AnkiDeck } from "../../../core/db/AnkiDeck";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { atom } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { changeDrafts, draftBatchProvider } from "./draftBatch";
import { photoTextProvider, typedTextProvider } from "./sourceTexts";
import { storeDrafts } from "./storeDrafts";
import { texts } from "./texts";

/**
 * Saves the selected drafts to a deck and tells how it went; what could not be saved stays. True when some were. A second
 * call while one runs would save them twice: the page sees to that.
 */
export const saveDrafts = atom(null, async (get, set, deck: Pick<AnkiDeck, "id" | "name">) => {
  const { drafts, source } = get(draftBatchProvider);
  const selected = drafts.filter((draft) => draft.selected);
  const database = get(appDatabaseProvider);
  const outcome = await storeDrafts(database, {
    drafts: selected,
    notetypes: await AnkiNotetypeRepository.getAllNotetypes(database),
    deck,
    now: get(clockProvider).now(),
  });
  if (!outcome.ok) {
    AppToast.error(outcome.error);
    return false;
  }
  const saved = new Set(outcome.value.map(({ id }) => id));
  set(changeDrafts, (now) => now.filter(({ id }) => !saved.has(id)));
  const left = selected.length - saved.size;
  if (left > 0) AppToast.warning(texts.incomplete({ saved: saved.size, left }));
  else AppToast.showSuccess(texts.saved(saved.size));
  // All of it is cards now.
  if (get(draftBatchProvider).drafts.length === 0)
    for (const text of [typedTextProvider, photoTextProvider]) if (get(text).trim() === source) set(text, "");
  return saved.size > 0;
});
