import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { type AnkiDeckNode, buildDeckTree, filterDeckTree } from "../../core/db/buildDeckTree";
import { DeckRepository } from "../../core/db/DeckRepository";
import { StartupTrace } from "../../core/StartupTrace";
import { atom } from "../../core/state/atom";
import { loaded } from "../../core/state/loaded";

export interface DeckListState {
  readonly isLoading: boolean;
  /** The whole tree; while it is read again, the one before. */
  readonly roots: readonly AnkiDeckNode[];
  /** The tree as the search leaves it. */
  readonly visibleRoots: readonly AnkiDeckNode[];
  readonly searchText: string;
  /** Of a failed load only: writes answer to whoever started them. */
  readonly error?: unknown;
  /** A load has ended, well or not. */
  readonly hasLoaded: boolean;
}

const deckTree = loaded(async (get) => {
  get(collectionChangeCounter);
  try {
    const decks = await DeckRepository.getAllDecks(get(appDatabaseProvider));
    StartupTrace.markOnce("home.decks", `卡包 ${decks.length} 个（含建树）`);
    return buildDeckTree(decks);
  } catch (error) {
    StartupTrace.markOnce("home.decks.failed", `卡包加载失败: ${error}`);
    throw error;
  }
});

export const deckSearchText = atom("");

/** The one deck list. It follows every change of the collection by itself; setting it reads again after a failure. */
export const deckListProvider = atom(
  (get): DeckListState => {
    const { data, error, isLoading } = get(deckTree);
    const roots = data ?? [];
    const searchText = get(deckSearchText);
    const visibleRoots = filterDeckTree(roots, searchText);
    return { isLoading, roots, visibleRoots, searchText, error, hasLoaded: !!data || error !== undefined };
  },
  (_get, set) => set(deckTree),
);
