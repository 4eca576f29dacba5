import type { AnkiDeck } from "../../../core/db/AnkiDeck";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { atom } from "../../../core/state/atom";
import { clockProvider, preferenceStoreProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { rememberDeck } from "../../editor/lastCard";
import { topicSummary } from "./AiCardDraft";
import { holdsText } from "./cardSource";
import { draftBatchProvider } from "./draftBatch";
import { photoTextProvider, typedTextProvider } from "./sourceTexts";
import { storeDrafts } from "./storeDrafts";
import { texts } from "./texts";

type PickedDeck = Pick<AnkiDeck, "id" | "name">;

/** Prevents a second save meanwhile, which would store the same drafts again. */
export const isSavingDraftsProvider = atom(false);

/** Saves the selected drafts and shows the result. Incomplete ones stay. Returns whether any were saved. */
export const saveDrafts = atom(null, async (get, set, deck: PickedDeck): Promise<boolean> => {
  if (get(isSavingDraftsProvider)) return false;
  set(isSavingDraftsProvider, true);
  try {
    return await set(save, deck);
  } finally {
    set(isSavingDraftsProvider, false);
  }
});

const save = atom(null, async (get, set, deck: PickedDeck): Promise<boolean> => {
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
  rememberDeck(get(preferenceStoreProvider), deck);
  const savedIds = new Set(outcome.value.map(({ id }) => id));
  const batch = get(draftBatchProvider);
  set(draftBatchProvider, {
    ...batch,
    drafts: batch.drafts.filter(({ id }) => !savedIds.has(id)),
    saved: [...batch.saved, ...outcome.value.map(topicSummary)],
  });
  const incompleteCount = selected.length - savedIds.size;
  if (incompleteCount > 0)
    AppToast.warning(texts.incomplete({ saved: savedIds.size, left: incompleteCount }));
  else AppToast.showSuccess(texts.saved(savedIds.size));
  // Clears the source text if no draft is left.
  if (get(draftBatchProvider).drafts.length === 0)
    for (const text of [typedTextProvider, photoTextProvider])
      if (holdsText(source, get(text).trim())) set(text, "");
  return savedIds.size > 0;
});
