import { useState } from "react";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { unsavedMediaProvider } from "../../../core/db/UnsavedMedia";
import { useAtom } from "../../../core/state/atom";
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

/** Writes a new note, or changes one. */
export function CreateCardScreen(params: CreateCardParams) {
  const say = useText();
  // Made anew for each opening, so that a form never begins with what another one left.
  const [start] = useState(() =>
    loaded(async (get) => {
      const preferences = get(preferenceStoreProvider);
      const database = get(appDatabaseProvider);
      // An app that was killed may have left pictures and sounds that no card and no draft needs.
      void get(unsavedMediaProvider).sweep(database, draftTexts(preferences));
      const fresh = await loadInitial(database, withLastChoices(preferences, params));
      return { fresh, start: await withDraft(fresh, preferences, database, params) };
    }),
  );
  const [{ data, error }, retry] = useAtom(start);
  if (data) return <CardForm {...data} />;
  const isNew = params.cardId === undefined && params.noteId === undefined;
  return (
    <Page title={say(isNew ? texts.addCard : texts.editCard)}>
      {error !== undefined && <ErrorView error={error} onRetry={retry} />}
    </Page>
  );
}
