import { expect, it } from "vitest";
import type { NoteId } from "../../../core/db/ids";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { UserNoteRepository } from "./UserNoteRepository";

it("stores one personal text per note with its creation time, and deletes it when it is emptied", async () => {
  const database = await openTestCollection();
  const nid = 5 as NoteId;
  const save = (text: string, now: number) =>
    database.runInDatabaseTransaction((transaction) =>
      UserNoteRepository.saveNote(transaction, { nid, text, now }),
    );
  const stored = () => database.runSelect("SELECT content, created_at, updated_at FROM user_notes");

  await save("  ", 1000);
  expect(await stored()).toEqual([]);
  await save("like Latin", 2000);
  await save("like French", 3000);
  expect(await stored()).toEqual([{ content: "like French", created_at: 2000, updated_at: 3000 }]);
  await save(" \n", 4000);
  expect(await stored()).toEqual([]);
});
