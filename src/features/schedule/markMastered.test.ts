import { expect, it } from "vitest";
import { changeCollection } from "../../core/db/engine/changeCollection";
import type { NoteId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { addTestCards } from "./addTestCards";
import { markMastered } from "./markMastered";

it("gives all cards of a note an interval of at least three weeks", async () => {
  const database = await openTestCollection();
  const nid = 1 as NoteId;
  const data = '{"s":2,"d":5,"step":1,"pos":4}';
  await addTestCards(database, [
    { nid, due: 5, ivl: 3, data },
    { nid: 2 as NoteId, due: 5, ivl: 3 },
  ]);
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement(
      `INSERT INTO cards SELECT 12, nid, did, 1, mod, usn, type, queue, due, 40, factor, reps, lapses, left, odue, odid,
        flags, data FROM cards WHERE id = 1`,
    ),
  );
  const now = 1_700_000_000_500;
  await changeCollection(database, (transaction) => markMastered(transaction, { notes: [nid] }, { now }));
  expect(await database.runSelect("SELECT id, type, queue, due, ivl, data FROM cards ORDER BY id")).toEqual([
    { id: 1, type: 2, queue: 2, due: 1_700_000_000 + 21 * 86_400, ivl: 21, data: '{"pos":4}' },
    { id: 2, type: 0, queue: 0, due: 5, ivl: 3, data: "" },
    { id: 12, type: 2, queue: 2, due: 5, ivl: 40, data },
  ]);
});
