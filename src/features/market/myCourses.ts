import { AuthNotifier } from "../../core/net/AuthNotifier";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { myMarketDecks } from "../../core/net/contract/market";
import { loadedForAccount } from "../../core/net/loadedForAccount";
import { atom } from "../../core/state/atom";
import { effectiveLocaleProvider } from "../../core/state/effectiveLocaleProvider";
import type { Loaded } from "../../core/state/loaded";
import type { Text } from "../../core/text/Text";
import { type DeckDue, nothingDue } from "../schedule/deckDue";
import { deckDueProvider } from "../schedule/deckDueProvider";
import { installedMarketDecks } from "./installedMarketDecks";
import { type MarketDeck, readMarketDeck } from "./MarketDeck";
import { marketDeckProvider } from "./marketLists";
import { texts } from "./texts";

/** A market deck that the learner has installed, on this phone or on another one. */
export interface MyCourse {
  readonly deck: MarketDeck;
  /** Numbers of the copy on this phone. `undefined` if there is none. */
  readonly stats?: DeckDue;
}

/** The account's decks, in an atom of their own, so that changes on the phone do not fetch them again. */
const coursesOfAccount = loadedForAccount(async (get) => {
  get(effectiveLocaleProvider);
  if (!get(AuthNotifier).user) return [];
  const decks = await get(apiClientProvider).call(myMarketDecks, { sort: "latest" }, { isBackground: true });
  return decks.map((deck) => readMarketDeck({ ...deck, id: deck.market_deck_id }));
});

/** Decks that were installed here before the learner had an account, so the server does not list them. */
const otherCoursesHere = atom((get): readonly MarketDeck[] | undefined => {
  const ofAccount = get(coursesOfAccount).data;
  const installed = get(installedMarketDecks).data;
  if (!ofAccount || !installed) return undefined;
  const accountDeckIds = new Set(ofAccount.map(({ id }) => id));
  const others = [...installed.keys()]
    .filter((id) => !accountDeckIds.has(id))
    .map((id) => get(marketDeckProvider(id)));
  const isLoading = others.some(({ data, error }) => data === undefined && error === undefined);
  return isLoading ? undefined : others.flatMap(({ data }) => data ?? []);
});

export const myCoursesProvider = atom(
  (get): Loaded<readonly MyCourse[]> => {
    const courses = get(coursesOfAccount);
    const others = get(otherCoursesHere);
    const installed = get(installedMarketDecks).data;
    const dues = get(deckDueProvider).data;
    const data =
      installed &&
      dues &&
      others &&
      courses.data?.concat(others).map((deck) => {
        const copy = installed.get(deck.id);
        return { deck, stats: copy && dues.get(copy.name) };
      });
    // The server may respond before the phone's own database.
    return { ...courses, data, isLoading: courses.isLoading || (!data && courses.error === undefined) };
  },
  (_get, set) => set(coursesOfAccount),
);

export const isCompleted = ({ stats = nothingDue }: MyCourse) =>
  stats.total > 0 && stats.mastered >= stats.total;

/** Returns the progress of a course, and the label of its button. */
export function courseStatus(course: MyCourse): { status: Text; action: Text } {
  const { stats } = course;
  if (!stats) return { status: texts.notDownloaded, action: texts.get };
  if (isCompleted(course)) return { status: texts.completed, action: texts.review };
  if (stats.available.review > 0) return { status: texts.due(stats.available.review), action: texts.review };
  return stats.available.new < stats.total
    ? { status: texts.inProgress, action: texts.continue }
    : { status: texts.notStarted, action: texts.start };
}
