import { type BatchItems, deleteItems } from "../../../core/db/batchOperations";
import { collectionWrite } from "../../../core/db/collectionWrite";
import { atom } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import type { ConfirmQuestion } from "../../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { showOutcome } from "../../../core/ui/showOutcome";

interface Deletion {
  items: BatchItems;
  question: ConfirmQuestion;
  /** The message after the deletion. */
  done: Text;
}

const remove = collectionWrite(
  (transaction, { items }: { items: BatchItems }) => deleteItems(transaction, items),
  { makesRoom: true },
);

/** Deletes cards or notes after a confirmation. Returns whether they were deleted. */
export const confirmDelete = atom(
  null,
  async (get, set, { items, question, done }: Deletion): Promise<boolean> => {
    const isSure = await get(navigatorProvider).confirm({ ...question, danger: true });
    return isSure && showOutcome(await set(remove, { items }), done);
  },
);
