import { beforeEach, expect, it } from "vitest";
import type { AppDatabase } from "../../../core/db/engine/AppDatabase";
import { changeCollection } from "../../../core/db/engine/changeCollection";
import { type DeckId, defaultDeckId, type NotetypeId } from "../../../core/db/ids";
import { noteJobs } from "../../../core/db/notes/noteJobs";
import {
  type AnkiNotetype,
  ankiNotetype,
  cardTemplate,
  noteField,
} from "../../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { listFromCards } from "./AiCardDraft";
import { findStoredDrafts, storeDrafts } from "./storeDrafts";

const now = 1_700_000_000_000;

let database: AppDatabase;
let notetypes: readonly AnkiNotetype[];
beforeEach(async () => {
  database = await openTestCollection(noteJobs);
  const words = ankiNotetype({
    id: 77 as NotetypeId,
    name: "Words",
    flds: ["Word", "Meaning"].map((name, ord) => noteField({ name, ord })),
    tmpls: [cardTemplate({ name: "1", ord: 0, qfmt: "{{Word}}", afmt: "{{Meaning}}" })],
  });
  await changeCollection(database, (transaction) =>
    AnkiNotetypeRepository.addNotetype(transaction, words, { now }),
  );
  notetypes = await AnkiNotetypeRepository.getAllNotetypes(database);
});

const store = (cards: readonly object[], id = defaultDeckId) =>
  storeDrafts(database, {
    drafts: listFromCards(cards, { notetypes, now }),
    notetypes,
    deck: { id, name: "" },
    now,
  });

const count = async (table: string) =>
  (await database.runSelect<{ count: number }>(`SELECT count(*) AS count FROM ${table}`))[0]!.count;

it("stores drafts of every kind, with one card for each blank, and skips incomplete ones", async () => {
  const outcome = await store([
    { kind: "cloze", text: "{{c1::Paris}} lies on the {{c2::Seine}}" },
    { front: "", back: "only an answer" },
    { type: "custom", notetype_name: "words", fields: { word: "aller", meaning: "to go" } },
    { kind: "basic_reversed", front: "a", back: "b" },
  ]);
  expect(outcome).toMatchObject({ ok: true, value: [{}, {}, {}] });
  const rows = await database.runSelect(
    `SELECT sfld, group_concat(ord) AS ords FROM notes JOIN cards ON nid = notes.id GROUP BY notes.id`,
  );
  expect(rows).toEqual([
    { sfld: "{{c1::Paris}} lies on the {{c2::Seine}}", ords: "0,1" },
    { sfld: "aller", ords: "0" },
    { sfld: "a", ords: "0,1" },
  ]);
  expect((await database.runSelect("SELECT DISTINCT due FROM cards")).length).toBe(5);
});

it("fails and stores nothing if the deck was deleted", async () => {
  expect(await store([{ front: "a", back: "b" }], 99 as DeckId)).toMatchObject({ ok: false });
  expect([await count("notes"), await count("cards")]).toEqual([0, 0]);
});

it("finds drafts that were stored just before the app was closed", async () => {
  const cards = [
    { front: "a", back: "b" },
    { front: "c", back: "d" },
  ];
  await store(cards.slice(0, 1));
  const drafts = listFromCards(cards, { notetypes, now });
  expect(await findStoredDrafts(database, drafts)).toEqual(new Set([drafts[0]!.id]));
});
