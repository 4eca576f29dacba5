import { useVirtualizer } from "@tanstack/react-virtual";
import { memo, useCallback, useRef, useState } from "react";
import FolderIcon from "~icons/material-symbols/create-new-folder-outline-rounded";
import SearchOffIcon from "~icons/material-symbols/search-off-rounded";
import type { AnkiDeckNode } from "../../core/db/buildDeckTree";
import { useAtom, useSetAtom } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { ErrorView } from "../../core/ui/widgets/ErrorView";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import type { DeckCardViewMode } from "./DeckCardViewMode";
import { DeckGridTile } from "./DeckGridTile";
import { DeckStudyTile } from "./DeckStudyTile";
import { deckListProvider } from "./deckListProvider";
import { type AllDeckStats, allDeckStatsProvider, type DeckStats, noDeckStats } from "./deckStats";
import { openDeck, studyDeck } from "./openDeck";
import { hasDeckActions, openDeckActions } from "./openDeckActions";
import { deckOptionsPage } from "./pages";
import { SubdeckRow } from "./SubdeckRow";
import { texts } from "./texts";

/** The learner's decks with what is due in them, as the search leaves them. It fills its place and scrolls in it. */
export function DeckListBody({ mode }: { mode: DeckCardViewMode }) {
  const [decks, reloadDecks] = useAtom(deckListProvider);
  const [stats, reloadStats] = useAtom(allDeckStatsProvider);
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
  if (decks.visibleRoots.length === 0) return <NoDecks isSearch={decks.searchText !== ""} />;
  const List = mode === "card" ? DeckGrid : DeckRows;
  return <List roots={decks.visibleRoots} stats={stats.data} isSearch={decks.searchText !== ""} />;
}

function NoDecks({ isSearch }: { isSearch: boolean }) {
  const say = useText();
  const navigator = useNavigator();
  return isSearch ? (
    <EmptyState icon={<SearchOffIcon />} title={say(texts.noMatchingDecks)} />
  ) : (
    <EmptyState
      icon={<FolderIcon />}
      title={say(texts.noDecks)}
      action={<Button onClick={() => navigator.push(deckOptionsPage, {})}>{say(texts.createDeck)}</Button>}
    />
  );
}

interface ListProps {
  roots: readonly AnkiDeckNode[];
  stats: AllDeckStats;
  isSearch: boolean;
}

const scroller = "h-full overflow-y-auto overscroll-contain px-4 pt-2 pb-25";

function DeckRows({ roots, stats, isSearch }: ListProps) {
  const [unfolded, setUnfolded] = useState<ReadonlySet<string>>(new Set());
  const isUnfolded = ({ deck }: AnkiDeckNode) => isSearch || unfolded.has(deck.name);
  const toggle = useCallback((name: string) => {
    setUnfolded((before) => {
      const after = new Set(before);
      if (!after.delete(name)) after.add(name);
      return after;
    });
  }, []);

  const rows = unfoldedRows(roots, isUnfolded);
  const scrollRef = useRef<HTMLDivElement>(null);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollRef.current,
    estimateSize: (index) => (rows[index]?.depth === 0 ? 180 : 50),
    getItemKey: (index) => rows[index]?.node.deck.name ?? index,
    gap: 12,
    overscan: 4,
  });
  return (
    <div ref={scrollRef} className={scroller}>
      <ul className="relative mx-auto max-w-3xl" style={{ height: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(({ index, key, start }) => {
          const row = rows[index];
          return (
            row && (
              <li
                key={key}
                ref={virtualizer.measureElement}
                data-index={index}
                className="absolute inset-x-0 top-0"
                style={{ transform: `translateY(${start}px)` }}
              >
                <DeckListRow
                  {...row}
                  stats={stats.get(row.node.deck.name) ?? noDeckStats}
                  isExpanded={isUnfolded(row.node)}
                  onToggle={isSearch ? undefined : toggle}
                />
              </li>
            )
          );
        })}
      </ul>
    </div>
  );
}

interface DeckListRowProps extends DeckRow {
  stats: DeckStats;
  isExpanded: boolean;
  onToggle?: (name: string) => void;
}

/** Scrolling moves the rows and must not draw each of them anew. */
const DeckListRow = memo(function DeckListRow({ depth, onToggle, ...props }: DeckListRowProps) {
  const open = useSetAtom(openDeck);
  const study = useSetAtom(studyDeck);
  const openActions = useSetAtom(openDeckActions);
  const { deck } = props.node;
  const shared = {
    ...props,
    onOpen: () => open(deck),
    onToggle: onToggle && (() => onToggle(deck.name)),
  };
  return depth === 0 ? (
    <DeckStudyTile
      {...shared}
      onStudy={() => study(deck)}
      onMore={hasDeckActions(deck) ? () => openActions(deck) : undefined}
    />
  ) : (
    <SubdeckRow {...shared} depth={depth} />
  );
});

interface DeckRow {
  node: AnkiDeckNode;
  depth: number;
}

function unfoldedRows(
  nodes: readonly AnkiDeckNode[],
  isUnfolded: (node: AnkiDeckNode) => boolean,
  depth = 0,
): DeckRow[] {
  return nodes.flatMap((node) => [
    { node, depth },
    ...(isUnfolded(node) ? unfoldedRows(node.children, isUnfolded, depth + 1) : []),
  ]);
}

function DeckGrid({ roots, stats }: ListProps) {
  const open = useSetAtom(openDeck);
  return (
    <div className={scroller}>
      <ul className="mx-auto grid max-w-3xl grid-cols-2 gap-3 sm:grid-cols-3">
        {roots.map((node, position) => (
          // Tiles out of sight are neither laid out nor painted.
          <li
            key={node.deck.name}
            className="[contain-intrinsic-size:auto_11rem] [content-visibility:auto] [overflow-clip-margin:1rem]"
          >
            <DeckGridTile
              node={node}
              stats={stats.get(node.deck.name) ?? noDeckStats}
              position={position}
              onTap={() => open(node.deck)}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}
