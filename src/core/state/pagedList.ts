import { AppLogger } from "../AppLogger";
import { type Atom, atom, type Getter } from "./atom";
import { type Loaded, loaded } from "./loaded";

export interface PagedItems<Item> {
  /** The query that the items were loaded for. */
  readonly query: unknown;
  readonly items: readonly Item[];
  readonly hasMore: boolean;
  readonly isLoadingMore: boolean;
  /** The next page could not be loaded. */
  readonly hasFailed?: boolean;
}

interface PagedListSource<Query, Item, Id> {
  query: Atom<Query>;
  pageSize: number;
  idOf(item: Item): Id;
  /**
   * Returns the items after `after`, in the order of the list. Fewer than `limit` items mean that the list
   * ends. The list reloads when an atom that was read through `get` changes.
   */
  load(get: Getter, query: Query, page: { limit: number; after?: Item }): Promise<Item[]>;
  count(get: Getter, query: Query): Promise<number>;
}

/** The pages after the first one. They are dropped when the first page is loaded again. */
interface FurtherPages<Item> {
  readonly first?: object;
  readonly items: readonly Item[];
  readonly hasMore: boolean;
  readonly isLoading: boolean;
  readonly hasFailed?: boolean;
}

/**
 * Pagination: a list that loads its next page as the learner scrolls. A new query starts with one page, and
 * the old rows stay until it is loaded. If the data change, the list reloads up to its current length, so
 * that the learner keeps the scroll position.
 */
export function pagedList<Query, Item, Id>(source: PagedListSource<Query, Item, Id>) {
  const { query, pageSize, idOf, load, count } = source;
  // A new object for each query. `length` is changed in place, since a longer list must not reload.
  const reach = atom((get) => ({ query: get(query), length: pageSize }));
  let lastSearch: Promise<unknown> = Promise.resolve();
  const firstPage = loaded(async (get, signal) => {
    const { query, length } = get(reach);
    // Waits for the running search. Otherwise, fast typing would start a search for every letter.
    await lastSearch;
    signal.throwIfAborted();
    const search = load(get, query, { limit: length });
    lastSearch = search.catch(() => {});
    const items = await search;
    return { query, items, hasMore: items.length === length };
  });
  const shownFirstPage = atom((get) => get(firstPage).data);
  /** The total number of items. Counted only where it is shown, and after the first page has loaded. */
  const total = loaded(async (get) => {
    const page = get(shownFirstPage);
    return page?.hasMore ? count(get, page.query) : page?.items.length;
  });
  const further = atom<FurtherPages<Item>>({ items: [], hasMore: false, isLoading: false });

  const list = atom(
    (get): Loaded<PagedItems<Item>> => {
      const { data: first, ...state } = get(firstPage);
      if (!first) return state;
      const next = get(further);
      const { query, items, hasMore } = first;
      const data =
        next.first === first
          ? {
              query,
              items: withoutRepeats([...items, ...next.items], idOf),
              hasMore: next.hasMore,
              isLoadingMore: next.isLoading,
              hasFailed: next.hasFailed,
            }
          : { query, items, hasMore, isLoadingMore: false };
      return { ...state, data };
    },
    (_get, set) => set(firstPage),
  );

  const loadNextPage = atom(null, async (get, set) => {
    const first = get(firstPage).data;
    const { data, isLoading } = get(list);
    if (!first || !data?.hasMore || data.isLoadingMore || isLoading) return;
    const next = get(further);
    const loadedItems = next.first === first ? next.items : [];
    const current = { first, items: loadedItems, hasMore: true, isLoading: false };
    set(further, { ...current, isLoading: true });
    let result: FurtherPages<Item> = { ...current, hasFailed: true };
    try {
      const items = await load(get, first.query, {
        limit: pageSize,
        after: loadedItems.at(-1) ?? first.items.at(-1),
      });
      result = { ...current, items: [...loadedItems, ...items], hasMore: items.length === pageSize };
    } catch (error) {
      AppLogger.warning("[PagedList] The next page could not be loaded", error);
    }
    if (get(shownFirstPage) !== first) return;
    set(further, result);
    get(reach).length = Math.max(pageSize, first.items.length + result.items.length);
  });

  return { query, idOf, list, total, loadNextPage };
}

/** New rows at the top push others to the next page, which would then repeat them. */
const withoutRepeats = <Item>(items: readonly Item[], idOf: (item: Item) => unknown) => [
  ...new Map(items.map((item) => [idOf(item), item])).values(),
];

export type PagedList<Query, Item, Id> = ReturnType<typeof pagedList<Query, Item, Id>>;
