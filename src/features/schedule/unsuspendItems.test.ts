import { expect, it } from "vitest";
import { changeCollection } from "../../core/db/engine/changeCollection";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { addTestCards } from "./addTestCards";
import { unsuspendItems } from "./unsuspendItems";

it("unsuspends cards in their earlier state", async () => {
  const database = await openTestCollection();
  const cards = await addTestCards(database, [
    { type: 2, queue: -1 },
    { type: 0, queue: -2 },
  ]);
  await changeCollection(database, (transaction) => unsuspendItems(transaction, { cards }, { now: 0 }));
  expect(await database.runSelect("SELECT queue FROM cards ORDER BY id")).toEqual([
    { queue: 2 },
    // Buried until tomorrow, and not suspended.
    { queue: -2 },
  ]);
});
