import { useEffect, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import ImportIcon from "~icons/material-symbols/download-rounded";
import FolderIcon from "~icons/material-symbols/folder-open-outline-rounded";
import GridIcon from "~icons/material-symbols/grid-view-outline-rounded";
import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import ListIcon from "~icons/material-symbols/view-list-outline-rounded";
import { findDeckNode, isPlaceholder } from "../../../core/db/buildDeckTree";
import type { CardId, DeckId } from "../../../core/db/ids";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { isTabBarHiddenProvider } from "../../../core/state/currentTabIndexProvider";
import { deckDisplayName } from "../../../core/text/deckNames";
import { bottomControls } from "../../../core/ui/bottomControls";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { ChoiceChip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { Row } from "../../../core/ui/widgets/Row";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import type { DeckCardViewMode } from "../../decks/DeckCardViewMode";
import { DeckListBody } from "../../decks/DeckListBody";
import { deckListProvider, deckSearchText } from "../../decks/deckListProvider";
import { deckOptionsPage } from "../../decks/pages";
import { shownDecksProvider } from "../../decks/shownDecksProvider";
import { cardEditorPage } from "../../editor/pages";
import { deckImportPage } from "../../import/pages";
import { BatchActionBar } from "../list/BatchActionBar";
import { SelectAllButton } from "../list/SelectAllButton";
import { texts as browserTexts } from "../list/texts";
import { useListSearch } from "../list/useListSearch";
import { type Selection, useSelection } from "../list/useSelection";
import { CardListView } from "./CardListView";
import { CardStatusFilter } from "./CardStatusFilter";
import { cardTexts } from "./cardTexts";
import { MyCardsNotifier, myCardsFilter } from "./MyCardsNotifier";
import { myCardsViewModeProvider } from "./myCardsViewModeProvider";
import { NoCards } from "./NoCards";
import { NoDecksFound } from "./NoDecksFound";

/** The library tab: the learner's decks, or all cards. */
export function MyCardsPage() {
  const viewMode = useAtomValue(myCardsViewModeProvider);
  const [layout, setLayout] = useState<DeckCardViewMode>("row");
  const selection = useSelection(MyCardsNotifier);
  const { isSelecting } = selection;
  const setTabBarHidden = useSetAtom(isTabBarHiddenProvider);
  useEffect(() => {
    setTabBarHidden(isSelecting);
    return () => setTabBarHidden(false);
  }, [isSelecting, setTabBarHidden]);
  return (
    <div className="mx-auto flex h-full max-w-3xl flex-col">
      {isSelecting ? (
        <SelectionHeader selection={selection} />
      ) : (
        <LibraryHeader layout={layout} onLayout={setLayout} />
      )}
      <div className="min-h-0 flex-1">
        {viewMode === "all" ? (
          <AllCards selection={selection} layout={layout} />
        ) : (
          <DeckListBody mode={layout} noneFound={<NoDecksFound />} />
        )}
      </div>
      {isSelecting && (
        <footer ref={bottomControls} className="px-4 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]">
          <BatchActionBar cards={selection} />
        </footer>
      )}
    </div>
  );
}

interface LibraryHeaderProps {
  layout: DeckCardViewMode;
  onLayout: (layout: DeckCardViewMode) => void;
}

function LibraryHeader({ layout, onLayout }: LibraryHeaderProps) {
  const say = useText();
  const navigator = useNavigator();
  const [viewMode, setViewMode] = useAtom(myCardsViewModeProvider);
  const [searchText, onSearch] = useAtom(deckSearchText);
  const isCards = viewMode === "all";
  const search = useListSearch({
    searchText,
    onSearch,
    placeholder: isCards ? cardTexts.searchCards : cardTexts.searchDecks,
  });
  return (
    <header className="flex flex-col gap-3 px-4 pt-4 pb-2">
      <div className="flex flex-wrap items-center justify-end">
        <div className="min-w-0 flex-1 basis-24">
          <h1 ref={takeLostFocus} className="font-extrabold text-2xl">
            {say(cardTexts.myCards)}
          </h1>
          <p className="min-h-[1.35em] text-muted text-sm" aria-live="polite">
            {isCards ? <CardCount /> : <DeckCount />}
          </p>
        </div>
        <IconButton
          icon={layout === "card" ? <ListIcon /> : <GridIcon />}
          label={say(layout === "card" ? cardTexts.showAsRows : cardTexts.showAsGrid)}
          onClick={() => onLayout(layout === "card" ? "row" : "card")}
        />
        {search.button}
        {!isCards && (
          <>
            <IconButton
              icon={<ImportIcon />}
              label={say(cardTexts.importDeck)}
              onClick={() => navigator.push(deckImportPage)}
            />
            <IconButton
              icon={<AddIcon />}
              label={say(cardTexts.createDeck)}
              onClick={() => navigator.push(deckOptionsPage, {})}
            />
          </>
        )}
        {isCards && (
          <IconButton
            icon={<AddIcon />}
            label={say(cardTexts.createCard)}
            onClick={() => navigator.push(cardEditorPage, {})}
          />
        )}
      </div>
      <SegmentedSwitch
        label={say(cardTexts.shown)}
        options={[
          { value: "wordList", label: say(cardTexts.decks), icon: <FolderIcon /> },
          { value: "all", label: say(cardTexts.cards), icon: <CardsIcon /> },
        ]}
        value={viewMode}
        onChange={setViewMode}
      />
      {search.field}
    </header>
  );
}

function CardCount() {
  const say = useText();
  const { data: count } = useAtomValue(MyCardsNotifier.total);
  return count !== undefined && say(cardTexts.cardsInTotal(count));
}

function DeckCount() {
  const say = useText();
  const { hasLoaded } = useAtomValue(deckListProvider);
  const shown = useAtomValue(shownDecksProvider);
  return hasLoaded && say(cardTexts.decksInTotal(shown.length));
}

function SelectionHeader({ selection }: { selection: Selection<CardId> }) {
  const say = useText();
  return (
    <header className="flex items-center gap-1 px-2 pt-4 pb-2">
      <IconButton icon={<CloseIcon />} label={say(commonTexts.cancel)} onClick={selection.actions.end} />
      <h1 ref={takeLostFocus} className="min-w-0 flex-1 font-bold text-lg">
        {say(browserTexts.selected({ unit: "cards", count: selection.ids.size }))}
      </h1>
      <SelectAllButton list={MyCardsNotifier} selection={selection} unit="cards" />
    </header>
  );
}

interface AllCardsProps {
  selection: Selection<CardId>;
  layout: DeckCardViewMode;
}

function AllCards({ selection, layout }: AllCardsProps) {
  const [{ deckId, cardType }, setFilter] = useAtom(myCardsFilter);
  const searchText = useAtomValue(deckSearchText);
  const isFiltered = deckId !== undefined || cardType !== undefined || searchText !== "";
  return (
    <div className="flex h-full flex-col">
      <div className="px-4 pb-2">
        <CardStatusFilter cardType={cardType} onChange={(type) => setFilter({ deckId, cardType: type })}>
          <DeckFilterChip />
        </CardStatusFilter>
      </div>
      <div
        className={classes(
          "min-h-0 flex-1 overflow-y-auto overscroll-y-contain px-4 pt-1",
          selection.isSelecting ? "pb-4" : "pb-32",
        )}
      >
        <CardListView
          list={MyCardsNotifier}
          selection={selection}
          mode={layout}
          empty={<NoCards isFiltered={isFiltered} />}
        />
      </div>
    </div>
  );
}

/** Filters the cards by a deck, including its subdecks. */
function DeckFilterChip() {
  const say = useText();
  const navigator = useNavigator();
  const [{ deckId, cardType }, setFilter] = useAtom(myCardsFilter);
  const { roots } = useAtomValue(deckListProvider);
  const deck = findDeckNode(roots, deckId)?.deck;
  const choose = async () => {
    const choice = await navigator.showSheet<{ deckId?: DeckId }>((close) => (
      <Sheet title={say(cardTexts.filterByDeck)}>
        <div className="-mx-4">
          <Row
            title={say(cardTexts.allDecks)}
            value={!deckId && <CheckIcon className="text-brand text-xl" />}
            isSelected={!deckId}
            chevron={false}
            onTap={() => close({})}
          />
          {roots
            .filter((root) => !isPlaceholder(root.deck))
            .map((root) => (
              <Row
                key={root.deck.id}
                title={say(deckDisplayName(root.deck))}
                value={deckId === root.deck.id && <CheckIcon className="text-brand text-xl" />}
                isSelected={deckId === root.deck.id}
                chevron={false}
                onTap={() => close({ deckId: root.deck.id })}
              />
            ))}
        </div>
      </Sheet>
    ));
    if (choice) setFilter({ cardType, deckId: choice.deckId });
  };
  return (
    <ChoiceChip icon={<FolderIcon />} selected={deckId !== undefined} onTap={choose}>
      {say(deck ? deckDisplayName(deck) : cardTexts.allDecks)}
    </ChoiceChip>
  );
}
