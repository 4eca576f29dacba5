import { flattenDeckTree, isPlaceholder } from "../../core/db/buildDeckTree";
import type { DeckId } from "../../core/db/ids";
import { useAtomValue, useSetAtom, useStore } from "../../core/state/atom";
import { currentTabIndexProvider, homeTab } from "../../core/state/currentTabIndexProvider";
import { deckDisplayName, isDefaultDeck } from "../../core/text/deckNames";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { Skeleton } from "../../core/ui/widgets/Skeleton";
import { deckListProvider } from "../../features/decks/deckListProvider";
import { deckOptionsPage } from "../../features/decks/pages";
import { cardEditorPage } from "../../features/editor/pages";
import { deckImportPage } from "../../features/import/pages";
import { InstallationProgress } from "../../features/market/InstallationProgress";
import { installation, installLibrary } from "../../features/market/installLibrary";
import type { MarketDeck } from "../../features/market/MarketDeck";
import { starterDeckProvider } from "../../features/market/marketLists";
import { dailyCardPage } from "../../features/study/pages";
import { ReadingSprout } from "../start/ReadingSprout";
import { texts } from "./texts";

/** Replaces today's goal while the collection has no cards. */
export function FirstDeckCard() {
  const say = useText();
  const navigator = useNavigator();
  const decks = flattenDeckTree(useAtomValue(deckListProvider).roots);
  const newest = decks
    .filter((deck) => !isDefaultDeck(deck) && !isPlaceholder(deck))
    .reduce<(typeof decks)[number] | undefined>((a, b) => (a && a.id > b.id ? a : b), undefined);
  // New learners have no file to import, so they are offered a deck from the market.
  const { data: starter, isLoading } = useAtomValue(starterDeckProvider);
  const install = useSetAtom(installLibrary);
  const installing = useAtomValue(installation);
  const { get } = useStore();
  // Installs the deck directly: its page in the market would ask for a login, too early for a new learner.
  const installDeck = (deck: MarketDeck) =>
    install(deck, () => {
      // The deck does not open if the learner has gone on to something else meanwhile. Layers that are closed
      // do not count: the dialog about the download's size may still be fading out.
      const isElsewhere =
        get(currentTabIndexProvider) !== homeTab || navigator.getLayers().some(({ isOpen }) => isOpen);
      if (!isElsewhere) void navigator.push(dailyCardPage, {});
      return !isElsewhere;
    });
  const writeCard = (deckId: DeckId) => navigator.push(cardEditorPage, { deckId });
  // The editor follows, since a deck without cards cannot be studied.
  const createDeck = async () => {
    const deckId = await navigator.push(deckOptionsPage, {});
    if (deckId !== undefined) await writeCard(deckId);
  };
  return (
    <Card className="flex flex-col items-center px-5 pt-5 text-center">
      {/* Shrinks on small screens, so that the bar's "+" covers no button. */}
      <ReadingSprout className="size-[clamp(0rem,100dvh-29rem,8rem)] overflow-visible" />
      <h2 className="mt-3 max-w-full break-words font-bold text-lg">
        {say(newest ? texts.deckWithoutCards(say(deckDisplayName(newest))) : texts.noCardsYet)}
      </h2>
      <p className="mt-1 text-sm text-muted">
        {say(newest ? texts.deckWithoutCardsBody : texts.noCardsYetBody)}
      </p>
      {!newest && starter && !installing && (
        <Button wide onClick={() => installDeck(starter)} className="mt-4">
          {say(texts.takeDeck(starter.name))}
        </Button>
      )}
      {installing && (
        <div className="mt-3 w-full">
          <InstallationProgress of={installing} />
        </div>
      )}
      {/* Reserves the place of the button above, so that the buttons below do not move. */}
      {!newest && !starter && isLoading && <Skeleton className="mt-4 h-11 w-full" />}
      <div className="mt-2.5 flex w-full flex-wrap-reverse gap-2.5 *:flex-1">
        {newest ? (
          <>
            <Button kind="secondary" onClick={() => navigator.push(deckImportPage)}>
              {say(texts.importDeck)}
            </Button>
            <Button onClick={() => writeCard(newest.id)}>{say(texts.writeCard)}</Button>
          </>
        ) : (
          <>
            <Button kind="secondary" onClick={createDeck}>
              {say(texts.newDeck)}
            </Button>
            <Button
              kind={starter || isLoading ? "secondary" : "primary"}
              onClick={() => navigator.push(deckImportPage)}
            >
              {say(texts.importDeck)}
            </Button>
          </>
        )}
      </div>
    </Card>
  );
}
