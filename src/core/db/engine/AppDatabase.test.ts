import { expect, it } from "vitest";
import { openTestCollection } from "../setup/openTestCollection";
import { changeCollection } from "./changeCollection";
import { Refusal } from "./DatabaseError";

const countDecks = "SELECT count(*) AS count FROM decks";
const addDeck = "INSERT INTO decks (name, mtime_secs, usn, common, kind) VALUES (?, 0, -1, x'', x'')";

it("delays other statements until the transaction has ended", async () => {
  const database = await openTestCollection();
  const order: string[] = [];
  const writing = database.runInDatabaseTransaction(async (transaction) => {
    await transaction.runStatement(addDeck, ["French"]);
    await new Promise((resolve) => setTimeout(resolve, 10));
    order.push("written");
  });
  const reading = database.runSelect<{ count: number }>(countDecks).then((rows) => {
    order.push("read");
    return rows[0]?.count;
  });
  await writing;
  expect(await reading).toBe(2);
  expect(order).toEqual(["written", "read"]);
});

it("rolls back a refused change, returns the reason, and does not notify listeners", async () => {
  const database = await openTestCollection();
  let changes = 0;
  database.onChange(() => {
    changes += 1;
  });
  const nameTaken = { zh: "名称已被使用", en: "This name is taken" };
  const outcome = await changeCollection(database, async (transaction) => {
    await transaction.runStatement(addDeck, ["French"]);
    throw new Refusal(nameTaken);
  });
  expect(outcome).toEqual({ ok: false, error: nameTaken });
  expect(await database.runSelect(countDecks)).toEqual([{ count: 1 }]);
  expect(changes).toBe(0);
  await changeCollection(database, (transaction) => transaction.runStatement(addDeck, ["French"]));
  expect(changes).toBe(1);
});

it("still works after a failed statement", async () => {
  const database = await openTestCollection();
  await expect(database.runSelect("SELECT * FROM missing")).rejects.toThrow("no such table");
  await expect(
    database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("INSERT INTO decks (id, name) VALUES (9, 'French')"),
    ),
  ).rejects.toThrow("NOT NULL");
  expect(await database.runSelect(countDecks)).toEqual([{ count: 1 }]);
});

it("writes many rows or none of them", async () => {
  const database = await openTestCollection();
  const addTags = (numbers: readonly number[]) =>
    database.runInDatabaseTransaction((transaction) =>
      transaction.runStatements(
        "INSERT INTO tags (tag, usn) VALUES (?, -1)",
        numbers.map((number) => [`tag ${number}`]),
      ),
    );
  const countTags = () => database.runSelect("SELECT count(*) AS count FROM tags");
  const numbers = Array.from({ length: 2500 }, (_, index) => index);
  await expect(addTags(numbers.with(1200, 7))).rejects.toThrow("UNIQUE");
  expect(await countTags()).toEqual([{ count: 0 }]);
  await addTags(numbers);
  expect(await countTags()).toEqual([{ count: 2500 }]);
});
