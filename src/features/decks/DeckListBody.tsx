import { memo, type ReactNode } from "react";
import FolderIcon from "~icons/material-symbols/create-new-folder-outline-rounded";
import { type AnkiDeckNode, type DeckRow, deckRows } from "../../core/db/buildDeckTree";
import { useAtom, useAtomValue, useSetAtom } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { ErrorView } from "../../core/ui/widgets/ErrorView";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import { VirtualList } from "../../core/ui/widgets/VirtualList";
import { type DeckDue, nothingDue } from "../schedule/deckDue";
import { deckDueProvider } from "../schedule/deckDueProvider";
import type { DeckCardViewMode } from "./DeckCardViewMode";
import { DeckGridTile } from "./DeckGridTile";
import { DeckStudyTile } from "./DeckStudyTile";
import { deckListProvider } from "./deckListProvider";
import { openDeck, studyDeck } from "./openDeck";
import { openDeckActions } from "./openDeckActions";
import { deckOptionsPage } from "./pages";
import { SubdeckRow } from "./SubdeckRow";
import { shownDecksProvider } from "./shownDecksProvider";
import { texts } from "./texts";
import { useToggledNames } from "./useToggledNames";

interface DeckListBodyProps {
  mode: DeckCardViewMode;
  /** Shown if the search finds no deck. */
  noneFound: ReactNode;
}

/** The decks that match the search, with their due cards. Fills its container, and scrolls within it. */
export function DeckListBody({ mode, noneFound }: DeckListBodyProps) {
  const say = useText();
  const [decks, reloadDecks] = useAtom(deckListProvider);
  const shownDecks = useAtomValue(shownDecksProvider);
  const [stats, reloadStats] = useAtom(deckDueProvider);
  const error = decks.error ?? stats.error;
  if (error !== undefined) {
    const retry = () => {
      reloadDecks();
      reloadStats();
    };
    return <ErrorView error={error} onRetry={retry} />;
  }
  if (!decks.hasLoaded || !stats.data) {
    return (
      <div className="px-4 pt-2">
        <ListSkeleton />
      </div>
    );
  }
  if (shownDecks.length === 0) return decks.searchText === "" ? <NoDecks /> : noneFound;
  const List = mode === "card" ? DeckGrid : DeckRows;
  return (
    <div className="h-full overflow-y-auto overscroll-y-contain px-4 pt-2 pb-25">
      <List roots={shownDecks} stats={stats.data} searchText={decks.searchText} />
      {mode === "row" && <p className="pt-3 text-center text-muted text-xs">{say(texts.masteredMeans)}</p>}
    </div>
  );
}

function NoDecks() {
  const say = useText();
  const navigator = useNavigator();
  return (
    <EmptyState
      icon={<FolderIcon />}
      title={say(texts.noDecks)}
      action={<Button onClick={() => navigator.push(deckOptionsPage, {})}>{say(texts.createDeck)}</Button>}
    />
  );
}

interface ListProps {
  roots: readonly AnkiDeckNode[];
  stats: ReadonlyMap<string, DeckDue>;
  searchText: string;
}

function DeckRows({ roots, stats, searchText }: ListProps) {
  const isSearch = searchText !== "";
  const [unfolded, toggle] = useToggledNames();
  const isUnfolded = ({ deck }: AnkiDeckNode) => isSearch || unfolded.has(deck.name);
  const nextDeck = roots.find(({ deck }) => (stats.get(deck.name)?.available.toRepeat ?? 0) > 0);
  return (
    <VirtualList
      items={deckRows(roots, isUnfolded)}
      query={searchText}
      keyOf={nameOf}
      estimatedHeight={136}
      gap={12}
    >
      {({ node, depth }) => (
        <DeckListRow
          node={node}
          depth={depth}
          stats={stats.get(node.deck.name) ?? nothingDue}
          isNext={node === nextDeck}
          isExpanded={isUnfolded(node)}
          onToggle={isSearch ? undefined : toggle}
        />
      )}
    </VirtualList>
  );
}

const nameOf = ({ node }: DeckRow) => node.deck.name;

interface DeckListRowProps extends DeckRow {
  stats: DeckDue;
  isNext: boolean;
  isExpanded: boolean;
  onToggle?: (name: string) => void;
}

/** Memoized, so that scrolling does not render every row again. */
const DeckListRow = memo(function DeckListRow({ depth, isNext, onToggle, ...props }: DeckListRowProps) {
  const open = useSetAtom(openDeck);
  const study = useSetAtom(studyDeck);
  const openActions = useSetAtom(openDeckActions);
  const { deck } = props.node;
  const rowProps = {
    ...props,
    onOpen: () => open(deck),
    onMore: () => openActions(deck),
    onToggle: onToggle && (() => onToggle(deck.name)),
  };
  return depth === 0 ? (
    <DeckStudyTile {...rowProps} isNext={isNext} onStudy={() => study(deck)} />
  ) : (
    <SubdeckRow {...rowProps} depth={depth} />
  );
});

function DeckGrid({ roots, stats, searchText }: ListProps) {
  const open = useSetAtom(openDeck);
  return (
    <VirtualList
      items={roots}
      query={searchText}
      keyOf={({ deck }) => deck.name}
      columns={2}
      estimatedHeight={190}
      gap={12}
    >
      {(node) => <DeckGridTile node={node} stats={stats.get(node.deck.name) ?? nothingDue} onOpen={open} />}
    </VirtualList>
  );
}
