import { ApiException } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { apiCodes } from "../../core/net/contract/endpoint";
import * as contract from "../../core/net/contract/market";
import { type Atom, atom, type Getter } from "../../core/state/atom";
import { atomFamily } from "../../core/state/atomFamily";
import { effectiveLocaleProvider } from "../../core/state/effectiveLocaleProvider";
import { type Loaded, loaded } from "../../core/state/loaded";
import { type PagedList, pagedList } from "../../core/state/pagedList";
import { installedMarketDecks } from "./installedMarketDecks";
import { type MarketDeck, readMarketDeck } from "./MarketDeck";
import { type Publisher, readPublisher } from "./Publisher";

const pageSize = 20;
/** The server's limit for one page. */
const maxPageSize = 100;

const marketRevision = atom(0);

/** Refreshes the market: visible data at once, other data when it is next shown. */
export const refreshMarket = atom(null, (_get, set) => set(marketRevision, (revision) => revision + 1));

/** Returns the API client. An atom that calls this reloads with `refreshMarket`, and in a new language. */
export function marketClient(get: Getter) {
  get(marketRevision);
  get(effectiveLocaleProvider);
  return get(apiClientProvider);
}

/** A row with its index in the list. The server counts pages, but our lists continue after a row. */
type Placed<Item> = Item & { readonly position: number };

export type DecksFor<Query> = PagedList<Query, Placed<MarketDeck>, MarketDeck["id"]>;

/** A list from the server that loads more pages while the learner scrolls. */
export function serverList<Query, Item extends { id: string | number }>({
  query,
  fetchPage,
  count,
}: {
  query: Atom<Query>;
  fetchPage(get: Getter, query: Query, page: { page: number; size: number }): Promise<readonly Item[]>;
  count?(get: Getter, query: Query): Promise<number>;
}) {
  return pagedList<Query, Placed<Item>, Item["id"]>({
    query,
    pageSize,
    idOf: ({ id }) => id,
    async load(get, query, { limit, after }) {
      const start = after ? after.position + 1 : 0;
      const size = after ? pageSize : Math.min(limit, maxPageSize);
      const rows: Item[] = [];
      for (let page = start / size + 1; rows.length < limit; page += 1) {
        const found = await fetchPage(get, query, { page, size });
        rows.push(...found);
        if (found.length < size) break;
      }
      return rows.slice(0, limit).map((row, index) => ({ ...row, position: start + index }));
    },
    count: count ?? (async () => 0),
  });
}

async function fetchDecks(get: Getter, request: Partial<contract.PublicDecksRequest>): Promise<MarketDeck[]> {
  const decks = await marketClient(get).call(contract.publicDecks, request, { isBackground: true });
  return decks.map(readMarketDeck);
}

export const marketSort = atom<contract.MarketSort>("hot");

/** All decks, on the first tab. */
export const marketDecks = serverList<contract.MarketSort, MarketDeck>({
  query: marketSort,
  fetchPage: (get, sort, page) => fetchDecks(get, { ...page, sort }),
});

export const allCategories = "all";
export const categoryFilter = atom<{ categoryId: string; sort: contract.MarketSort }>({
  categoryId: allCategories,
  sort: "hot",
});

/** The selected category, or all decks if the market no longer has it. */
const presentCategory = atom((get) => {
  const { categoryId } = get(categoryFilter);
  const isGone = get(marketCategories).data?.every(({ id }) => id !== categoryId);
  return isGone ? allCategories : categoryId;
});

export const decksOfCategory = serverList<{ categoryId: string; sort: contract.MarketSort }, MarketDeck>({
  query: atom((get) => ({ ...get(categoryFilter), categoryId: get(presentCategory) })),
  fetchPage: (get, { categoryId, sort }, page) =>
    fetchDecks(get, { ...page, sort, ...(categoryId === allCategories ? {} : { category_id: categoryId }) }),
});

export const featuredDecks = loaded((get) => fetchDecks(get, { page: 1, size: 10, is_recommended: 1 }));

/** One deck, or `null` if it is no longer offered. */
export const marketDeckProvider = atomFamily((deckId: contract.MarketDeckId) =>
  loaded(async (get): Promise<MarketDeck | null> => {
    try {
      return readMarketDeck(await marketClient(get).call(contract.marketDeckDetail, { deck_id: deckId }));
    } catch (error) {
      if (error instanceof ApiException && error.code === apiCodes.notFound) return null;
      throw error;
    }
  }),
);

const mostLearned = loaded((get) => fetchDecks(get, { page: 1, size: 5, sort: "hot" }));

/** For learners without a course in progress: a popular deck that they have not installed. */
export const recommendedDeckProvider = atom((get): Loaded<MarketDeck> => {
  const { data: decks, ...state } = get(mostLearned);
  const installed = get(installedMarketDecks).data;
  return { ...state, data: installed && decks?.find(({ id }) => !installed.has(id)) };
});

/**
 * For learners without cards: the latest featured deck. The most popular one would be offered to every
 * newcomer, and so stay the most popular forever.
 */
export const starterDeckProvider = loaded(async (get) => {
  const [featured] = await fetchDecks(get, { page: 1, size: 1, is_recommended: 1, sort: "latest" });
  return featured ?? (await fetchDecks(get, { page: 1, size: 1, sort: "hot" }))[0];
});

export interface MarketCategory {
  readonly id: string;
  readonly name: string;
  readonly emoji: string;
  /** `undefined` for top-level categories. */
  readonly parentId?: string;
}

export const marketCategories = loaded(async (get): Promise<readonly MarketCategory[]> => {
  const rows = await marketClient(get).call(contract.marketCategories, {}, { isBackground: true });
  return rows.map(({ id, name, emoji, parent_id }) => ({
    id,
    name,
    emoji,
    parentId: ["0", allCategories].includes(parent_id ?? "") ? undefined : parent_id,
  }));
});

/** The current search text. `useDebouncedSearch` sets it after a debounce. */
export const marketKeyword = atom("");

export const foundDecks = serverList<string, MarketDeck>({
  query: marketKeyword,
  fetchPage: (get, keyword, page) => (keyword ? fetchDecks(get, { ...page, keyword }) : Promise.resolve([])),
});

const fetchPublishers = (get: Getter, request: { page: number; size: number; keyword?: string }) =>
  marketClient(get).call(contract.rankedPublishers, request, { isBackground: true });

export const foundPublishers = serverList<string, Publisher>({
  query: marketKeyword,
  fetchPage: async (get, keyword, page) =>
    keyword ? (await fetchPublishers(get, { ...page, keyword })).list.map(readPublisher) : [],
  count: async (get, keyword) => (await fetchPublishers(get, { page: 1, size: 1, keyword })).total,
});

export const rankedDecks = atomFamily((type: (typeof contract.rankZones)[number]) =>
  loaded(async (get) => {
    const { list } = await marketClient(get).call(contract.rankedDecks, { type, page: 1, size: 50 });
    return list.map(readMarketDeck);
  }),
);

export const rankedPublishers = loaded(async (get) =>
  (await fetchPublishers(get, { page: 1, size: 50 })).list.map(readPublisher),
);

export type RankingKey = (typeof contract.rankZones)[number] | "author";

export const shownRanking = atom<RankingKey>("bestseller");

export const rankingOf = (key: RankingKey) => (key === "author" ? rankedPublishers : rankedDecks(key));

export const decksOfPublisher = atomFamily((publisherId: string) => {
  const sort = atom<contract.MarketSort>("composite");
  const decks = serverList<contract.MarketSort, MarketDeck>({
    query: sort,
    fetchPage: (get, sort, page) => fetchDecks(get, { ...page, sort, publisher_id: publisherId }),
  });
  return { sort, decks };
});
