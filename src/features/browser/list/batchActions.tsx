import type { ReactNode } from "react";
import MasterIcon from "~icons/material-symbols/check-circle-outline-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import MoveIcon from "~icons/material-symbols/drive-file-move-outline-rounded";
import TagIcon from "~icons/material-symbols/label-outline-rounded";
import { type BatchItems, deleteItems, moveItems, setTags } from "../../../core/db/batchOperations";
import { collectionWrite } from "../../../core/db/collectionWrite";
import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { DeckId } from "../../../core/db/ids";
import { atom, type Setter } from "../../../core/state/atom";
import { deckDisplayName } from "../../../core/text/deckNames";
import type { Text } from "../../../core/text/Text";
import { commonTexts } from "../../../core/ui/commonTexts";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { showOutcome } from "../../../core/ui/showOutcome";
import { pickTargetDeck } from "../../decks/pickDeck";
import { markMastered } from "../../schedule/markMastered";
import { BatchTagDialog, type TagChoice } from "./BatchTagDialog";
import { type ItemCount, texts } from "./texts";

/** The database write of an action, and the message after it. */
interface BatchChange {
  write(transaction: DatabaseTransaction, items: BatchItems, now: number): Promise<void>;
  readonly done: Text;
}

export interface BatchAction {
  readonly icon: ReactNode;
  readonly label: Text;
  readonly danger?: boolean;
  /** Asks the learner for details, such as the target deck. Returns `undefined` if they cancel. */
  prepare(
    selection: ItemCount,
    use: { navigator: Navigator; set: Setter; deckId?: DeckId },
  ): Promise<BatchChange | undefined>;
}

/** The actions that every list offers for selected cards or notes. */
export const batchActions: readonly BatchAction[] = [
  {
    icon: <MoveIcon />,
    label: texts.move,
    async prepare(selection, { set, deckId }) {
      const deck = await set(pickTargetDeck, { selected: deckId });
      return (
        deck && {
          write: (transaction, items, now) => moveItems(transaction, items, { to: deck.id, now }),
          done: texts.moved(selection, deckDisplayName(deck)),
        }
      );
    },
  },
  {
    icon: <TagIcon />,
    label: texts.addTags,
    async prepare(selection, { navigator }) {
      const choice = await navigator.showDialog<TagChoice>((close) => <BatchTagDialog onAnswer={close} />);
      return (
        choice && {
          write: (transaction, items) => setTags(transaction, items, choice),
          done:
            selection.unit === "cards" && choice.isAddMode
              ? texts.tagsAdded(selection)
              : texts.tagged(selection),
        }
      );
    },
  },
  {
    icon: <MasterIcon />,
    label: texts.master,
    prepare: async (selection) => ({
      write: (transaction, items, now) => markMastered(transaction, items, { now }),
      done: texts.mastered(selection),
    }),
  },
  {
    icon: <DeleteIcon />,
    label: texts.deleteSelected,
    danger: true,
    async prepare(selection, { navigator }) {
      const isSure = await navigator.confirm({
        title: commonTexts.confirmDelete,
        body: texts.reallyDelete(selection),
        confirm: commonTexts.delete,
        danger: true,
      });
      return isSure
        ? { write: (transaction, items) => deleteItems(transaction, items), done: texts.deleted(selection) }
        : undefined;
    },
  },
];

/** For the lists of a note type, where decks do not matter. */
export const noteBatchActions = batchActions.filter(({ label }) => label !== texts.move);

interface BatchWrite {
  change: BatchChange;
  items: BatchItems;
  now: number;
}
const apply = (transaction: DatabaseTransaction, { change, items, now }: BatchWrite) =>
  change.write(transaction, items, now);
const write = collectionWrite(apply);
const remove = collectionWrite(apply, { makesRoom: true });

interface BatchRun {
  action: BatchAction;
  items: BatchItems;
  /** The deck in which the rows were selected. */
  deckId?: DeckId;
}

/**
 * Runs an action on the selected rows, and shows the result. Returns false if it was cancelled or has failed.
 * Then the rows should stay selected.
 */
export const runBatchAction = atom(
  null,
  async (get, set, { action, items, deckId }: BatchRun): Promise<boolean> => {
    const selection: ItemCount =
      "notes" in items
        ? { unit: "notes", count: items.notes.length }
        : { unit: "cards", count: items.cards.length };
    const change = await action.prepare(selection, { navigator: get(navigatorProvider), set, deckId });
    return !!change && showOutcome(await set(action.danger ? remove : write, { change, items }), change.done);
  },
);
