import { provideDatabase } from "../src/core/db/appDatabaseProvider";
import type { AppDatabase } from "../src/core/db/engine/AppDatabase";
import { type Container, createContainer } from "../src/core/state/createContainer";
import { preferenceStoreProvider } from "../src/core/state/services";
import { readDeckDue } from "../src/features/schedule/deckDue";
import { Rating } from "../src/features/schedule/Rating";
import { studyLimitsFromPreferences } from "../src/features/schedule/StudyLimits";
import {
  AnswerFeedbackCoordinator,
  answerFeedbackProvider,
} from "../src/features/study/session/answerFeedbackProvider";
import { currentItem, nextCard } from "../src/features/study/session/DailyCardSessionState";
import { dailyCardSession, type StudySession } from "../src/features/study/session/dailyCardSession";
import { rateCard } from "../src/features/study/session/rateCard";
import { memoryPreferenceStore } from "../src/platform/PreferenceStore";
import { type Bench, readAll } from "./bench";
import { fixture } from "./fixture";

interface OpenPage {
  app: Container;
  session: StudySession;
}

const silence = () => {};
const still = { selectionClick: silence, lightImpact: silence, heavyImpact: silence };

/** Does everything between the tap on a deck and its first card, except for the painting. */
async function openDeck(database: AppDatabase): Promise<OpenPage> {
  const app = createContainer([
    provideDatabase(database),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    answerFeedbackProvider.provide(new AnswerFeedbackCoordinator(still, { play: silence })),
  ]);
  const session = dailyCardSession(fixture.largeDeck);
  await app.set(session.start);
  renderCurrent({ app, session });
  return { app, session };
}

function renderCurrent({ app, session }: OpenPage) {
  const item = currentItem(app.get(session.state));
  if (!item?.rendered.questionHtml) throw new Error("There is no card to show");
}

const seconds = () => Math.floor(Date.now() / 1000);

const pile = (condition: string, limit: number) =>
  `SELECT * FROM (SELECT id FROM cards WHERE did = ?1 AND ${condition} ORDER BY due, id LIMIT ${limit})`;
const todaysCards = [
  pile("queue IN (1, 3)", 1000),
  pile("queue = 2 AND due <= ?2", 200),
  pile("queue = 0", 20),
].join(" UNION ALL ");

let page: Promise<OpenPage> | undefined;
let rated = 0;
const farFuture = 5_000_000_000_000;

export const studyBenches: readonly Bench[] = [
  {
    name: "study: from opening a deck to its first card",
    app: openDeck,
    floor: (connection) =>
      readAll(
        connection,
        `SELECT cards.*, notes.* FROM (${todaysCards}) AS today
         JOIN cards ON cards.id = today.id JOIN notes ON notes.id = cards.nid`,
        [fixture.largeDeck, seconds()],
      ),
  },
  {
    name: "study: from a rating to the next card",
    async app(database) {
      page ??= openDeck(database);
      const { app, session } = await page;
      const isRated = await app.set(rateCard, session, { rating: Rating.good, source: "swipe" });
      if (!isRated) throw new Error("The rating was not stored");
      app.set(session.state, nextCard);
      renderCurrent({ app, session });
    },
    floor(connection) {
      rated += 1;
      // As far apart as the cards of a session, so that both sides touch as many pages of the file.
      const card = fixture.firstNote + 20 * rated + 7;
      connection.transaction(() => {
        connection.run(
          `UPDATE cards SET mod = ?1, usn = -1, type = 2, queue = 2, due = ?1, ivl = 5, reps = reps + 1,
             data = '{"s":5.1234567,"d":5.1234567,"step":null}' WHERE id = ?2`,
          [seconds(), card],
        );
        connection.run(
          "INSERT INTO revlog (id, cid, usn, ease, ivl, last_ivl, factor, time, type) VALUES (?, ?, -1, 3, 5, 1, 5123, 2000, 1)",
          [farFuture + rated, card],
        );
      });
    },
    rounds: 31,
  },
  {
    name: "study: what is due in each of 500 decks",
    app: (database) => {
      const limits = studyLimitsFromPreferences(memoryPreferenceStore());
      return readDeckDue(database, { limits, now: Date.now() });
    },
    floor: (connection) =>
      readAll(
        connection,
        `SELECT did, count(*), sum(queue = 0), sum(queue IN (1, 3)), sum(queue = 2 AND due <= ?)
         FROM cards GROUP BY did`,
        [seconds()],
      ),
  },
];
