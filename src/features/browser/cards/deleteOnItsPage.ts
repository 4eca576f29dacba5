import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { type BatchItems, deleteItems } from "../../../core/db/batchOperations";
import { changeCollection } from "../../../core/db/engine/changeCollection";
import { atom } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import type { ConfirmQuestion } from "../../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";

interface Deletion {
  items: BatchItems;
  question: ConfirmQuestion;
  /** What to say when it is gone. */
  done: Text;
}

/** Deletes the card or note whose page is open, if the learner is sure, and leaves the page. */
export const deleteOnItsPage = atom(null, async (get, _set, { items, question, done }: Deletion) => {
  const navigator = get(navigatorProvider);
  if (!(await navigator.confirm({ ...question, danger: true }))) return;
  const outcome = await changeCollection(get(appDatabaseProvider), (transaction) =>
    deleteItems(transaction, items),
  );
  if (!outcome.ok) return AppToast.error(outcome.error);
  AppToast.showSuccess(done);
  navigator.back();
});
