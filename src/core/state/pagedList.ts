import { AppLogger } from "../AppLogger";
import { type Atom, atom, type Getter } from "./atom";
import { type Loaded, loaded } from "./loaded";

export interface PagedItems<Item> {
  /** What the items were found for. */
  readonly query: unknown;
  readonly items: readonly Item[];
  readonly hasMore: boolean;
  readonly isLoadingMore: boolean;
  /** The next page did not come. */
  readonly hasFailed?: boolean;
}

interface PagedListSource<Query, Item, Id> {
  query: Atom<Query>;
  pageSize: number;
  idOf(item: Item): Id;
  /**
   * The items that follow `after`, in the order of the list. Fewer than `limit` mean that it ends there. When what it
   * read with `get` changes, the list is read again.
   */
  load(get: Getter, query: Query, page: { limit: number; after?: Item }): Promise<Item[]>;
  count(get: Getter, query: Query): Promise<number>;
}

/** Pages after the first; they belong to one state of the first page and go when it is replaced. */
interface FurtherPages<Item> {
  readonly first?: object;
  readonly items: readonly Item[];
  readonly hasMore: boolean;
  readonly isLoading: boolean;
  readonly hasFailed?: boolean;
}

/**
 * A list that grows as the learner scrolls. A changed query starts it anew, with the old rows on screen until the new
 * ones are there. When its data have changed it is read again as far as it had grown, so nobody loses their place.
 */
export function pagedList<Query, Item, Id>(source: PagedListSource<Query, Item, Id>) {
  const { query, pageSize, idOf, load, count } = source;
  // A fresh object for each query; it is written to without telling anyone, since only the next reading asks.
  const reach = atom((get) => ({ query: get(query), length: pageSize }));
  let lastSearch: Promise<unknown> = Promise.resolve();
  const firstPage = loaded(async (get, signal) => {
    const { query, length } = get(reach);
    // Whoever types fast would else wait for a search through the collection after each letter.
    await lastSearch;
    signal.throwIfAborted();
    const search = load(get, query, { limit: length });
    lastSearch = search.catch(() => {});
    const items = await search;
    return { query, items, hasMore: items.length === length };
  });
  const shownFirstPage = atom((get) => get(firstPage).data);
  /** How many there are altogether; counted where it is shown, and once the first page is there. */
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
    const read = next.first === first ? next.items : [];
    const before = { first, items: read, hasMore: true, isLoading: false };
    set(further, { ...before, isLoading: true });
    let after: FurtherPages<Item> = { ...before, hasFailed: true };
    try {
      const items = await load(get, first.query, {
        limit: pageSize,
        after: read.at(-1) ?? first.items.at(-1),
      });
      after = { ...before, items: [...before.items, ...items], hasMore: items.length === pageSize };
    } catch (error) {
      AppLogger.warning("[PagedList] the next page could not be read", error);
    }
    if (get(shownFirstPage) !== first) return;
    set(further, after);
    get(reach).length = Math.max(pageSize, first.items.length + after.items.length);
  });

  return { query, idOf, list, total, loadNextPage };
}

/** What is added at the top of a list pushes rows onto the next page that were on the one before. */
const withoutRepeats = <Item>(items: readonly Item[], idOf: (item: Item) => unknown) => [
  ...new Map(items.map((item) => [idOf(item), item])).values(),
];

export type PagedList<Query, Item, Id> = ReturnType<typeof pagedList<Query, Item, Id>>;
