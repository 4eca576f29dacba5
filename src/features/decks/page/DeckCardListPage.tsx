import { useState } from "react";
import TreeIcon from "~icons/material-symbols/account-tree-outline-rounded";
import AddIcon from "~icons/material-symbols/add-rounded";
import GridIcon from "~icons/material-symbols/grid-view-outline-rounded";
import ListenIcon from "~icons/material-symbols/headphones-outline-rounded";
import MoreIcon from "~icons/material-symbols/more-vert";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import type { AnkiDeck } from "../../../core/db/AnkiDeck";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { type AnkiDeckNode, findDeckNode } from "../../../core/db/buildDeckTree";
import type { DeckId } from "../../../core/db/ids";
import { atom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { deckDisplayName } from "../../../core/text/deckNames";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { ListSkeleton } from "../../../core/ui/widgets/Skeleton";
import { CardListView } from "../../browser/cards/CardListView";
import { CardStatusFilter } from "../../browser/cards/CardStatusFilter";
import { cardTexts } from "../../browser/cards/cardTexts";
import { NoCards } from "../../browser/cards/NoCards";
import { SuspendedNotice } from "../../browser/cards/SuspendedNotice";
import { BatchActionBar } from "../../browser/list/BatchActionBar";
import { SelectAllButton } from "../../browser/list/SelectAllButton";
import { texts as browserTexts } from "../../browser/list/texts";
import { useListSearch } from "../../browser/list/useListSearch";
import { useSelection } from "../../browser/list/useSelection";
import { cardEditorPage } from "../../editor/pages";
import { musicPlayerPage } from "../../study/pages";
import type { DeckCardViewMode } from "../DeckCardViewMode";
import { DeckStatsTiles } from "../DeckStatsTiles";
import { DeckFace } from "../deckAccent";
import { deckListProvider } from "../deckListProvider";
import { deckStatsProvider } from "../deckStats";
import { studyDeck } from "../openDeck";
import { openDeckActions } from "../openDeckActions";
import { texts as deckTexts } from "../texts";
import { DeckCardsInlineList } from "./DeckCardsInlineList";
import { DeckTreeRow } from "./DeckTreeRow";
import { SubdeckChipHeader } from "./SubdeckChipHeader";
import { useShownCards } from "./useShownCards";

const isDeckGone = atom(null, async (get, _set, id: DeckId) => {
  const rows = await get(appDatabaseProvider).runSelect("SELECT 1 FROM decks WHERE id = ?", [id]);
  return rows.length === 0;
});

/** The page of a deck, with its cards and those of its subdecks. */
export function DeckCardListPage({ deckId }: { deckId: DeckId }) {
  const say = useText();
  const { roots, hasLoaded } = useAtomValue(deckListProvider);
  const node = findDeckNode(roots, deckId);
  if (node) return <DeckPage node={node} />;
  return (
    <Page title="">
      {hasLoaded ? <EmptyState icon={<CardsIcon />} title={say(cardTexts.deckGone)} /> : <ListSkeleton />}
    </Page>
  );
}

function DeckPage({ node }: { node: AnkiDeckNode }) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage();
  const openActions = useSetAtom(openDeckActions);
  const isGone = useSetAtom(isDeckGone);
  const { cards, allIds, query, changeQuery, subdeck } = useShownCards(node);
  const [chosenMode, setMode] = useState<DeckCardViewMode>("card");
  const mode = node.children.length > 0 ? chosenMode : "card";
  const selection = useSelection(cards);

  const { cardType, searchText } = query;
  const filter = { cardType, searchText };
  const filterOfAll = { ...filter, deckId: node.deck.id };
  const current = subdeck ?? node;
  const { data: stats } = useAtomValue(deckStatsProvider(current.deck.id));
  const suspended = stats?.suspended ?? 0;
  const openActionsOf = async (deck: AnkiDeck) => {
    await openActions(deck);
    if (deck.id === node.deck.id && (await isGone(deck.id))) close();
  };
  const search = useListSearch({
    searchText,
    onSearch: (text) => changeQuery({ searchText: text }),
    placeholder: cardTexts.searchCards,
  });

  return (
    <Page
      title={
        selection.isSelecting ? (
          say(browserTexts.selected({ unit: "cards", count: selection.ids.size }))
        ) : (
          <span className="@container flex w-full items-center gap-2.5">
            <DeckFace id={node.deck.id} className="@max-[7rem]:hidden size-9 rounded-xl text-xl" />
            <span className="line-clamp-2 min-w-0 text-balance">{say(deckDisplayName(node.deck))}</span>
          </span>
        )
      }
      actions={
        selection.isSelecting ? (
          // The tree shows a list for each deck, and none for folded ones. Only `allIds` has every card.
          mode === "card" ? (
            <SelectAllButton list={cards} selection={selection} unit="cards" />
          ) : (
            <SelectAllButton list={allIds} selection={selection} unit="cards" />
          )
        ) : (
          <>
            {search.button}
            <IconButton
              icon={<AddIcon />}
              label={say(cardTexts.createCard)}
              onClick={() => navigator.push(cardEditorPage, { deckId: current.deck.id })}
            />
            <IconButton
              icon={<MoreIcon />}
              label={say(cardTexts.more)}
              onClick={() => openActionsOf(current.deck)}
            />
          </>
        )
      }
      footer={
        selection.isSelecting ? (
          <BatchActionBar cards={selection} deckId={current.deck.id} />
        ) : (
          // The page of an empty deck explains in its middle how to start.
          stats?.total !== 0 && <StudyButtons deck={current.deck} />
        )
      }
      subheader={
        <div className="flex flex-col gap-1.5">
          {node.children.length > 0 && (
            <SubdeckChipHeader
              node={node}
              selectedId={subdeck?.deck.id}
              onSelect={(id) => changeQuery({ deckId: id ?? node.deck.id })}
              onMore={({ deck }) => openActionsOf(deck)}
              filter={filterOfAll}
            >
              <IconButton
                icon={mode === "card" ? <TreeIcon /> : <GridIcon />}
                label={say(mode === "card" ? cardTexts.showSubdecks : cardTexts.showCards)}
                onClick={() => setMode(mode === "card" ? "row" : "card")}
              />
            </SubdeckChipHeader>
          )}
          {search.field}
          <CardStatusFilter cardType={cardType} onChange={(type) => changeQuery({ cardType: type })} />
        </div>
      }
    >
      <div className="mb-3 flex flex-col gap-2">
        <DeckStatsTiles deckId={current.deck.id} />
        {suspended > 0 && !selection.isSelecting && (
          <SuspendedNotice place={{ deckId: current.deck.id }} count={suspended} />
        )}
      </div>
      {mode === "row" ? (
        <DeckTreeRow
          node={current}
          filter={filterOfAll}
          onMore={openActionsOf}
          cardsOf={({ id }) => (
            <DeckCardsInlineList
              key={JSON.stringify([id, filter])}
              deckId={id}
              filter={filter}
              selection={selection}
            />
          )}
        />
      ) : (
        <CardListView
          list={cards}
          selection={selection}
          mode="card"
          empty={
            <NoCards deckId={current.deck.id} isFiltered={cardType !== undefined || searchText !== ""} />
          }
        />
      )}
    </Page>
  );
}

function StudyButtons({ deck }: { deck: AnkiDeck }) {
  const say = useText();
  const navigator = useNavigator();
  const study = useSetAtom(studyDeck);
  return (
    <div className="flex gap-2">
      <Button
        kind="secondary"
        aria-label={say(deckTexts.listen)}
        onClick={() => navigator.push(musicPlayerPage, { deckId: deck.id })}
      >
        <ListenIcon className="text-xl" />
      </Button>
      <Button wide icon={<PlayIcon className="text-xl" />} onClick={() => study(deck)}>
        {say(cardTexts.startLearning)}
      </Button>
    </div>
  );
}
