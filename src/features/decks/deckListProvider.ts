import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { type AnkiDeckNode, buildDeckTree, filterDeckTree } from "../../core/db/buildDeckTree";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { DeckId } from "../../core/db/ids";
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

/** What a deck is known by: the number of its icon and colours, and its picture in the market, as an address that holds it. */
export interface DeckLook {
  readonly face: number | null;
  readonly cover: string | null;
}

const deckTree = loaded(async (get) => {
  get(collectionChangeCounter);
  const database = get(appDatabaseProvider);
  try {
    const [decks, looks] = await Promise.all([
      DeckRepository.getAllDecks(database),
      database.runSelect<DeckLook & { id: DeckId }>(
        "SELECT id, face, cover FROM decks WHERE face IS NOT NULL OR cover IS NOT NULL",
      ),
    ]);
    StartupTrace.markOnce("home.decks", `卡包 ${decks.length} 个（含建树）`);
    return { roots: buildDeckTree(decks), looks: new Map(looks.map(({ id, ...look }) => [id, look])) };
  } catch (error) {
    StartupTrace.markOnce("home.decks.failed", `卡包加载失败: ${error}`);
    throw error;
  }
});

/** Of the decks that have looks of their own. */
export const deckLooks = atom((get): ReadonlyMap<DeckId, DeckLook> => get(deckTree).data?.looks ?? new Map());

export const deckSearchText = atom("");

/** The one deck list. It follows every change of the collection by itself; setting it reads again after a failure. */
export const deckListProvider = atom(
  (get): DeckListState => {
    const { data, error, isLoading } = get(deckTree);
    const roots = data?.roots ?? [];
    const searchText = get(deckSearchText);
    const visibleRoots = filterDeckTree(roots, searchText);
    return { isLoading, roots, visibleRoots, searchText, error, hasLoaded: !!data || error !== undefined };
  },
  (_get, set) => set(deckTree),
);
