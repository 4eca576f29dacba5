import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { AuthNotifier } from "../../core/net/AuthNotifier";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { myMarketDecks } from "../../core/net/contract/market";
import { atom } from "../../core/state/atom";
import { effectiveLocaleProvider } from "../../core/state/effectiveLocaleProvider";
import { type Loaded, loaded } from "../../core/state/loaded";
import { type DeckDue, nothingDue } from "../study/schedule/deckDue";
import { deckDueProvider } from "../study/schedule/deckDueProvider";
import { type MarketDeck, readMarketDeck } from "./MarketDeck";
import { texts } from "./texts";

/** A deck that the learner has installed once, on this phone or another. */
export interface MyCourse {
  readonly deck: MarketDeck;
  /** Of the copy on this phone; none where it is not here. */
  readonly stats?: DeckDue;
}

/** As the server lists them. What the learner does on the phone does not ask for them again. */
const coursesOfAccount = loaded(async (get) => {
  get(effectiveLocaleProvider);
  if (!get(AuthNotifier).user) return [];
  const decks = await get(apiClientProvider).call(myMarketDecks, { sort: "latest" }, { isBackground: true });
  return decks.map((deck) => readMarketDeck({ ...deck, id: deck.market_deck_id }));
});

const localNames = loaded(async (get) => {
  get(collectionChangeCounter);
  const rows = await get(appDatabaseProvider).runSelect<{ id: string; name: string }>(
    `SELECT CAST(market_deck_id AS TEXT) AS id, decks.name
     FROM deck_market_link JOIN decks ON decks.id = deck_id`,
  );
  return new Map(rows.map(({ id, name }) => [id, name]));
});

export const myCoursesProvider = atom(
  (get): Loaded<readonly MyCourse[]> => {
    const courses = get(coursesOfAccount);
    const names = get(localNames).data;
    const dues = get(deckDueProvider).data;
    const data =
      names && dues && courses.data?.map((deck) => ({ deck, stats: dues.get(names.get(deck.id) ?? "") }));
    return { ...courses, data };
  },
  (_get, set) => set(coursesOfAccount),
);

export const isCompleted = ({ stats = nothingDue }: MyCourse) =>
  stats.total > 0 && stats.mastered >= stats.total;

export function courseStatus(course: MyCourse) {
  const { stats } = course;
  if (!stats) return texts.notDownloaded;
  if (isCompleted(course)) return texts.completed;
  if (stats.available.due > 0) return texts.due(stats.available.due);
  return stats.available.new < stats.total ? texts.inProgress : texts.notStarted;
}
