import PausedIcon from "~icons/material-symbols/pause-circle-outline-rounded";
import { collectionWrite } from "../../../core/db/collectionWrite";
import { deckIdsWithDescendants } from "../../../core/db/DeckRepository";
import type { CardId, DeckId } from "../../../core/db/ids";
import { useSetAtom } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { showOutcome } from "../../../core/ui/showOutcome";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { unsuspendItems } from "../../schedule/unsuspendItems";
import { cardTexts } from "./cardTexts";

/** A card, or a deck with its subdecks. */
type Place = { readonly cardId: CardId } | { readonly deckId: DeckId };

const unsuspendPlace = collectionWrite(async (transaction, { place, now }: { place: Place; now: number }) => {
  if ("cardId" in place) return unsuspendItems(transaction, { cards: [place.cardId] }, { now });
  const rows = await transaction.runSelect<{ id: CardId }>(
    "SELECT id FROM cards WHERE queue = -1 AND did IN (SELECT value FROM json_each(?))",
    [JSON.stringify(await deckIdsWithDescendants(transaction, place.deckId))],
  );
  return unsuspendItems(transaction, { cards: rows.map(({ id }) => id) }, { now });
});

/**
 * Explains that cards are suspended, and offers to unsuspend them. Imported packages often have such cards,
 * and without this notice the learner would not know why they never come up.
 */
export function SuspendedNotice({ place, count }: { place: Place; count: number }) {
  const say = useText();
  const navigator = useNavigator();
  const unsuspend = useSetAtom(unsuspendPlace);
  const resumeCards = async () => {
    const isSure =
      count === 1 ||
      (await navigator.confirm({
        title: cardTexts.resume,
        body: cardTexts.reallyResume(count),
        confirm: cardTexts.resume,
      }));
    if (isSure) showOutcome(await unsuspend({ place }), cardTexts.resumed(count));
  };
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-2 rounded-2xl bg-raised py-1 pr-1 pl-3.5">
      <p className="flex flex-1 basis-44 items-center gap-2 py-1.5 text-muted text-sm">
        <PausedIcon className="shrink-0 text-lg" />
        {say("cardId" in place ? cardTexts.suspendedCard : cardTexts.suspendedInDeck(count))}
      </p>
      <Button kind="quiet" onClick={resumeCards} className="shrink-0 px-3 text-brand">
        {say(cardTexts.resume)}
      </Button>
    </div>
  );
}
