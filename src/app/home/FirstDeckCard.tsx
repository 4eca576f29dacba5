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

/** In place of today's goal as long as there is not a single card. */
export function FirstDeckCard() {
  const say = useText();
  const navigator = useNavigator();
  const decks = flattenDeckTree(useAtomValue(deckListProvider).roots);
  const newest = decks
    .filter((deck) => !isDefaultDeck(deck) && !isPlaceholder(deck))
    .reduce<(typeof decks)[number] | undefined>((a, b) => (a && a.id > b.id ? a : b), undefined);
  // Nobody new has a file to import.
  const { data: starter, isLoading } = useAtomValue(starterDeckProvider);
  const install = useSetAtom(installLibrary);
  const installing = useAtomValue(installation);
  const { get } = useStore();
  // The deck's own page would ask for an account, and nobody wants one before the first card.
  const start = (deck: MarketDeck) =>
    install(deck, () => {
      // Who has gone on to something else meanwhile is left there. The question about the size may still be fading out.
      const isElsewhere =
        get(currentTabIndexProvider) !== homeTab || navigator.getLayers().some(({ isOpen }) => isOpen);
      if (!isElsewhere) void navigator.push(dailyCardPage, {});
      return !isElsewhere;
    });
  const write = (deckId: DeckId) => navigator.push(cardEditorPage, { deckId });
  // A deck without cards is nothing to study yet, so its first card comes next.
  const begin = async () => {
    const deckId = await navigator.push(deckOptionsPage, {});
    if (deckId !== undefined) await write(deckId);
  };
  return (
    <Card className="flex flex-col items-center px-5 pt-5 text-center">
      {/* It takes what the rest leaves, so that the "+" covers no button. */}
      <ReadingSprout className="size-[clamp(0rem,100dvh-29rem,8rem)] overflow-visible" />
      <h2 className="mt-3 max-w-full break-words font-bold text-lg">
        {say(newest ? texts.deckWithoutCards(say(deckDisplayName(newest))) : texts.noCardsYet)}
      </h2>
      <p className="mt-1 text-sm text-muted">
        {say(newest ? texts.deckWithoutCardsBody : texts.noCardsYetBody)}
      </p>
      {!newest && starter && !installing && (
        <Button wide onClick={() => start(starter)} className="mt-4">
          {say(texts.takeDeck(starter.name))}
        </Button>
      )}
      {installing && (
        <div className="mt-3 w-full">
          <InstallationProgress of={installing} />
        </div>
      )}
      {/* The buttons below keep their places when it comes. */}
      {!newest && !starter && isLoading && <Skeleton className="mt-4 h-11 w-full" />}
      <div className="mt-2.5 flex w-full flex-wrap-reverse gap-2.5 *:flex-1">
        {newest ? (
          <>
            <Button kind="secondary" onClick={() => navigator.push(deckImportPage)}>
              {say(texts.importDeck)}
            </Button>
            <Button onClick={() => write(newest.id)}>{say(texts.writeCard)}</Button>
          </>
        ) : (
          <>
            <Button kind="secondary" onClick={begin}>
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
