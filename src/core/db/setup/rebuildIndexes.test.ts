import { expect, it } from "vitest";
import { openTestCollection } from "./openTestCollection";
import { rebuildIndexes, rebuildIndexesJob } from "./rebuildIndexes";

it("makes a collection whole where only its indexes are damaged, and says so where more is", async () => {
  const database = await openTestCollection(rebuildIndexesJob);
  const damage = (name: string) =>
    database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement(
        `UPDATE sqlite_dbpage SET data = CAST(replace(hex(zeroblob(4096)), '0', 'a') AS BLOB)
         WHERE pgno = (SELECT rootpage FROM sqlite_schema WHERE name = ?)`,
        [name],
      ),
    );
  const countCards = () =>
    database.runSelect<{ cards: number }>("SELECT count(*) AS cards FROM cards WHERE did = 5").then(
      ([row]) => row?.cards,
      () => "unreadable",
    );
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement(
      "INSERT INTO cards VALUES (1, 1, 5, 0, 0, -1, 0, 0, 1, 0, 2500, 0, 0, 0, 0, 0, 0, '')",
    ),
  );

  await damage("cards_did_queue_due");
  expect(await countCards()).not.toBe(1);
  expect(await database.runJob(rebuildIndexes, undefined)).toBe(true);
  expect(await countCards()).toBe(1);

  await damage("media");
  expect(await database.runJob(rebuildIndexes, undefined)).toBe(false);
  expect(await countCards()).toBe(1);

  await damage("cards");
  await expect(database.runJob(rebuildIndexes, undefined)).rejects.toThrow("malformed");
  expect(await countCards()).toBe(1);
});
