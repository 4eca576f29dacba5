import { useEffect, useState } from "react";
import type { AnkiCard } from "../../core/db/AnkiCard";
import { collectionWrite } from "../../core/db/collectionWrite";
import { inSeconds } from "../../core/db/engine/inSeconds";
import type { CardId } from "../../core/db/ids";
import { useSetAtom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";

export interface Star {
  readonly isOn: boolean;
  readonly toggle: () => void;
}

const storeStar = collectionWrite(
  (transaction, { cardId, isOn, now }: { cardId: CardId; isOn: boolean; now: number }) =>
    transaction.runStatement("UPDATE cards SET flags = ?, mod = ?, usn = -1 WHERE id = ?", [
      Number(isOn),
      inSeconds(now),
      cardId,
    ]),
);

/** Lets the learner star a card. Starred cards can be studied separately. Imported flags count as stars. */
export function useStar({ id: cardId, flags }: Pick<AnkiCard, "id" | "flags">): Star {
  const store = useSetAtom(storeStar);
  // The new state, until the card is reloaded from the collection.
  const [pendingState, setPendingState] = useState<boolean>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the stored state counts, wherever it was changed
  useEffect(() => setPendingState(undefined), [flags]);
  const isOn = pendingState ?? flags > 0;
  const toggle = async () => {
    setPendingState(!isOn);
    const outcome = await store({ cardId, isOn: !isOn });
    if (outcome.ok) return;
    setPendingState(undefined);
    AppToast.error(outcome.error);
  };
  return { isOn, toggle };
}
