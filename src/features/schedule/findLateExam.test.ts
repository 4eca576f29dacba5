import { expect, it } from "vitest";
import { deckConfig } from "../../core/db/DeckConfig";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { DeckConfigId, DeckId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import type { Day } from "../../core/text/days";
import { addTestCards } from "./addTestCards";
import { findLateExam } from "./findLateExam";

const now = new Date("2026-03-09T10:00:00").getTime();

it("finds the next exam of the studied decks for which too many cards are due", async () => {
  const database = await openTestCollection();
  const createDeck = (name: string, examDay?: Day) =>
    database.runInDatabaseTransaction((transaction) => {
      const options = {
        ...deckConfig({ id: 1 as DeckConfigId }),
        scenario: "shortTermExam" as const,
        examDay,
      };
      return DeckRepository.createDeck(transaction, { name, now, ...(examDay && { options }) });
    });
  const exam = await createDeck("Languages::French", "2026-03-12" as Day);
  const other = await createDeck("Chemistry");
  const languages = (await DeckRepository.getAllDecks(database)).find(({ name }) => name === "Languages")!.id;
  const due = (did: DeckId, count: number) =>
    Array.from({ length: count }, () => ({ did, queue: 2, due: 1 }));
  await addTestCards(database, [...due(exam, 21), ...due(other, 90)]);

  const find = (cardsPerDay: number, deckId?: DeckId) => findLateExam(database, { deckId, now, cardsPerDay });
  // Two days are left to study.
  expect(await find(10)).toBe(3);
  expect(await find(11)).toBeUndefined();
  expect(await find(10, languages)).toBe(3);
  expect(await find(10, other)).toBeUndefined();
});
