import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { type AnkiDeckNode, buildDeckTree, filterDeckTree } from "../../core/db/buildDeckTree";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { DeckId } from "../../core/db/ids";
import { StartupTrace } from "../../core/StartupTrace";
import { atom } from "../../core/state/atom";
import { loaded } from "../../core/state/loaded";

export interface DeckListState {
  readonly isLoading: boolean;
  /** The whole tree. While it is loading again, the previous one. */
  readonly roots: readonly AnkiDeckNode[];
  /** The decks that match the search. */
  readonly visibleRoots: readonly AnkiDeckNode[];
  readonly searchText: string;
  /** The error of a failed load. Callers get the errors of their writes themselves. */
  readonly error?: unknown;
  /** Whether a load has ended, successfully or not. */
  readonly hasLoaded: boolean;
}

/** The look of a deck: the number of its icon and colours, and its picture in the market as a data URL. */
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

/** Has only the decks with a look of their own. */
export const deckLooks = atom((get): ReadonlyMap<DeckId, DeckLook> => get(deckTree).data?.looks ?? new Map());

export const deckSearchText = atom("");

/** The deck tree. It updates with every change of the collection. After an error, set it to reload. */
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
