import { useReducer, useState } from "react";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { unsavedMediaProvider } from "../../../core/db/UnsavedMedia";
import { atom, useAtom } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import { preferenceStoreProvider } from "../../../core/state/services";
import { Page } from "../../../core/ui/navigator/Page";
import { useText } from "../../../core/ui/useText";
import { ErrorView } from "../../../core/ui/widgets/ErrorView";
import { draftTexts, withDraft } from "../cardDrafts";
import { withLastChoices } from "../lastCard";
import { loadInitial } from "../loadInitial";
import type { CreateCardParams } from "../pages";
import { texts } from "../texts";
import { CardForm } from "./CardForm";

/**
 * Deletes media files that no card or draft uses. Runs only for the first editor after a start of the app: a picture
 * that the learner has cut from a card may be pasted into another one, also after the card is saved or discarded.
 */
const unusedMediaRemoval = atom((get) =>
  get(unsavedMediaProvider).deleteUnused(get(appDatabaseProvider), draftTexts(get(preferenceStoreProvider))),
);

/** Creates or edits a note. */
export function CreateCardScreen(params: CreateCardParams) {
  const [opening, reopen] = useReducer((count: number) => count + 1, 0);
  return <LoadedForm key={opening} params={params} onOutdated={reopen} />;
}

function LoadedForm({ params, onOutdated }: { params: CreateCardParams; onOutdated: () => void }) {
  const say = useText();
  // An atom for each opening, so that no form shows the data of an earlier one.
  const [start] = useState(() =>
    loaded(async (get) => {
      const preferences = get(preferenceStoreProvider);
      const database = get(appDatabaseProvider);
      void get(unusedMediaRemoval);
      const fresh = await loadInitial(database, withLastChoices(preferences, params));
      return { fresh, start: await withDraft(fresh, preferences, database, params) };
    }),
  );
  const [{ data, error }, retry] = useAtom(start);
  if (data) return <CardForm {...data} onOutdated={onOutdated} />;
  const isNew = params.cardId === undefined && params.noteId === undefined;
  return (
    <Page title={say(isNew ? texts.addCard : texts.editCard)}>
      {error !== undefined && <ErrorView error={error} onRetry={retry} />}
    </Page>
  );
}
