/*
 * Measures how long the deck list needs until all its counts are there. The app's side subscribes
 * to the decks and to what is due, in a new container with preferences in memory, and ends when
 * both have loaded. The floor gets comparable numbers with two plain queries. The same pair is
 * listed twice, the second time for a new worker.
 */
import { provideDatabase } from "../src/core/db/appDatabaseProvider";
import { createContainer } from "../src/core/state/createContainer";
import { preferenceStoreProvider } from "../src/core/state/services";
import { deckListProvider } from "../src/features/decks/deckListProvider";
import { deckDueProvider } from "../src/features/schedule/deckDueProvider";
import { memoryPreferenceStore } from "../src/platform/PreferenceStore";
import { type Bench, readAll } from "./bench";

const decksWithCounts: Pick<Bench, "app" | "floor"> = {
  app: (database) =>
    new Promise<void>((resolve) => {
      const app = createContainer([
        provideDatabase(database),
        preferenceStoreProvider.provide(memoryPreferenceStore()),
      ]);
      // Runs after a change of either provider, since either can be the last to load. Resolving
      // again has no effect.
      const finish = () => {
        if (app.get(deckListProvider).hasLoaded && app.get(deckDueProvider).data) resolve();
      };
      app.sub(deckListProvider, finish);
      app.sub(deckDueProvider, finish);
    }),
  floor: (connection) => {
    const now = Date.now();
    // Counts the cards of the deck in the outer row; the condition "1" counts all of them.
    const count = (condition: string) => `(SELECT count(*) FROM cards WHERE did = decks.id AND ${condition})`;
    readAll(
      connection,
      `SELECT id, name, common, ${count("1")}, ${count("queue = 0")}, ${count("queue IN (1, 3)")},
           ${count("queue = 2 AND due <= ?")}, ${count("ivl >= 21")} FROM decks`,
      [now / 1000],
    );
    // Review ids are times in milliseconds, so those from today's local midnight on are today's
    // reviews. The due times above are in seconds.
    readAll(
      connection,
      "SELECT did, count(DISTINCT cid) FROM revlog JOIN cards ON cards.id = cid WHERE revlog.id >= ? GROUP BY did",
      [new Date(now).setHours(0, 0, 0, 0)],
    );
  },
};

export const deckBenches: readonly Bench[] = [
  { name: "decks: the list of all decks with their counts", ...decksWithCounts },
  { name: "decks: the same in a new worker, as at the start of the app", ...decksWithCounts, isFirst: true },
];
