import { beforeEach, describe, expect, it, vi } from "vitest";
import { deckConfig } from "./DeckConfig";
import { DeckRepository, deckIdsWithDescendants, type NewDeck } from "./DeckRepository";
import type { AppDatabase, DatabaseTransaction } from "./engine/AppDatabase";
import { changeCollection } from "./engine/changeCollection";
import { type DeckConfigId, type DeckId, defaultDeckId } from "./ids";
import { openTestCollection } from "./setup/openTestCollection";

const now = Date.parse("2026-03-09T10:00:00Z");
let database: AppDatabase;

const write = <Value>(action: (transaction: DatabaseTransaction) => Promise<Value>) =>
  database.runInDatabaseTransaction(action);
const create = (name: string, rest: Partial<NewDeck> = {}) =>
  write((transaction) => DeckRepository.createDeck(transaction, { name, now, ...rest }));
const rename = (id: DeckId, name: string) =>
  changeCollection(database, (transaction) => DeckRepository.changeDeckName(transaction, { id, name, now }));
const remove = (id: DeckId, deleteNotes: boolean) =>
  write((transaction) => DeckRepository.deleteDeck(transaction, { id, deleteNotes, now }));
const names = async () => (await DeckRepository.getAllDecks(database)).map((deck) => deck.name);

/** Adds a note with one card in each of the decks. The cards' ids start with the note's id. */
async function addNote(id: number, decks: DeckId[], notetype = 7) {
  await write(async (transaction) => {
    await transaction.runStatement(
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
        VALUES (?1, 'g' || ?1, ?2, 0, -1, '', 'word', 'word', 0, 0, '')`,
      [id, notetype],
    );
    for (const [ord, deck] of decks.entries()) {
      await transaction.runStatement(
        `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
          VALUES (?1, ?2, ?3, ?4, 0, -1, 0, 0, 0, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
        [id * 10 + ord, id, deck, ord],
      );
      await transaction.runStatement(
        "INSERT INTO revlog (id, cid, ease, ivl, last_ivl) VALUES (?1, ?1, 3, 1, 0)",
        [id * 10 + ord],
      );
    }
  });
}
const idsIn = async (table: string) =>
  (await database.runSelect<{ id: number }>(`SELECT id FROM ${table} ORDER BY id`)).map((row) => row.id);

beforeEach(async () => {
  database = await openTestCollection();
});

it("gives a deck the first free icon, and keeps it when others are added, deleted or moved", async () => {
  const faces = async () => {
    const rows = await database.runSelect<{ name: string; face: number | null }>(
      "SELECT name, face FROM decks WHERE id <> 1 ORDER BY name",
    );
    return Object.fromEntries(rows.map(({ name, face }) => [name, face]));
  };
  const art = await create("Art");
  await create("French::Verbs");
  await create("Maths");
  expect(await faces()).toEqual({ Art: 0, French: 1, "French::Verbs": null, Maths: 2 });
  await remove(art, true);
  await create("Zoology");
  const verbs = (await DeckRepository.getAllDecks(database)).find(({ name }) => name === "French::Verbs")!;
  await rename(verbs.id, "Verbs");
  expect(await faces()).toEqual({ French: 1, Maths: 2, Verbs: 3, Zoology: 0 });
});

describe("creating a deck", () => {
  it("creates missing parents below existing ones", async () => {
    await create("English");
    await create("english::Verbs::Irregular");
    expect(await names()).toEqual(["Default", "English", "English::Verbs", "English::Verbs::Irregular"]);
  });

  it("refuses a name that differs from another deck's only in case", async () => {
    await create("Math");
    const outcome = await changeCollection(database, (transaction) =>
      DeckRepository.createDeck(transaction, { name: "math", now }),
    );
    expect(outcome).toMatchObject({ ok: false, error: { zh: "卡包名称已存在: math" } });
    expect(await names()).toEqual(["Default", "Math"]);
  });

  it("gives decks and options that are created in the same millisecond different ids", async () => {
    const options = deckConfig({ id: 1 as DeckConfigId, desiredRetention: 0.8 });
    const [first, second] = [await create("A", { options }), await create("B", { options })];
    expect(second).not.toBe(first);
    const decks = await DeckRepository.getAllDecks(database);
    expect(decks.map(({ name, conf }) => [name, conf])).toEqual([
      ["A", first],
      ["B", second],
      ["Default", 1],
    ]);
    expect(await DeckRepository.readDeckConfig(database, decks[0]!.conf)).toMatchObject({
      id: first,
      desiredRetention: 0.8,
    });
  });
});

describe("renaming a deck", () => {
  it("renames the decks below it, but none whose name only starts alike", async () => {
    const id = await create("A%");
    for (const name of ["A%::x::y", "AB::x", "A%b", "A_::x"]) await create(name);
    expect(await rename(id, "Z")).toMatchObject({ ok: true });
    expect(await names()).toEqual(
      ["AB", "AB::x", "A%b", "A_", "A_::x", "Default", "Z", "Z::x", "Z::x::y"].sort(),
    );
  });

  it("can move a deck below a new one that gets its old name", async () => {
    const id = await create("A");
    await create("A::x");
    await rename(id, "A::old");
    expect(await names()).toEqual(["A", "A::old", "A::old::x", "Default"]);
  });

  it("changes nothing if a deck below would get a name that is taken", async () => {
    const id = await create("A");
    for (const name of ["A::x", "B::x"]) await create(name);
    await write((transaction) => transaction.runStatement("DELETE FROM decks WHERE name = 'B'"));
    expect(await rename(id, "B")).toMatchObject({
      ok: false,
      error: { en: `There is already a deck named "B::x"` },
    });
    expect(await names()).toEqual(["A", "A::x", "B::x", "Default"]);
  });

  it("keeps the deck's settings, even unknown ones", async () => {
    const id = await create("A");
    const common = new TextEncoder().encode('{"name":"A","conf":5,"colour":"red"}');
    await write((transaction) =>
      transaction.runStatement("UPDATE decks SET common = ? WHERE id = ?", [common, id]),
    );
    await rename(id, "B");
    const [row] = await database.runSelect<{ common: Uint8Array }>("SELECT common FROM decks WHERE id = ?", [
      id,
    ]);
    expect(JSON.parse(new TextDecoder().decode(row!.common))).toEqual({
      name: "B",
      conf: 5,
      colour: "red",
      mtime_secs: now / 1000,
    });
  });
});

describe("deleting a deck", () => {
  it("deletes its notes, except those with cards in other decks, and keeps the review log", async () => {
    const [gone, stays] = [await create("Gone"), await create("Stays")];
    const below = await create("Gone::below");
    await addNote(1, [gone]);
    await addNote(2, [below, stays]);
    await addNote(3, [stays]);
    await remove(gone, true);
    expect(await names()).toEqual(["Default", "Stays"]);
    expect(await idsIn("notes")).toEqual([2, 3]);
    expect(await idsIn("cards")).toEqual([21, 30]);
    expect(await idsIn("revlog")).toEqual([10, 20, 21, 30]);
  });

  it("deletes the template designs of note types without notes", async () => {
    const [gone, stays] = [await create("Gone"), await create("Stays")];
    await addNote(1, [gone], 7);
    await addNote(2, [gone], 8);
    await addNote(3, [stays], 8);
    await write((transaction) =>
      transaction.runStatements(
        "INSERT INTO template_beautify_configs (ntid, ord, qfmt, afmt, created_at, updated_at) VALUES (?, 0, '', '', 0, 0)",
        [[7], [8], [9]],
      ),
    );
    await remove(gone, true);
    const left = await database.runSelect("SELECT ntid FROM template_beautify_configs ORDER BY ntid");
    expect(left).toEqual([{ ntid: 8 }, { ntid: 9 }]);
  });

  it("can keep the cards in the default deck, and creates that deck if it is missing", async () => {
    const gone = await create("Gone");
    await addNote(1, [gone]);
    await write((transaction) => transaction.runStatement("DELETE FROM decks WHERE id = 1"));
    await remove(gone, false);
    expect(await names()).toEqual(["Default"]);
    expect(await database.runSelect("SELECT id, did FROM cards")).toEqual([{ id: 10, did: defaultDeckId }]);
  });
});

describe("a deck's options", () => {
  const save = (id: DeckId, options: Parameters<typeof deckConfig>[0]) =>
    write((transaction) =>
      DeckRepository.saveDeckOptions(transaction, { id, options: deckConfig(options), now: now + 5 }),
    );
  const confs = async () => (await DeckRepository.getAllDecks(database)).map((deck) => deck.conf);

  it("are copied if other decks share them", async () => {
    const id = await create("A");
    await save(id, { id: 1 as DeckConfigId, maxTaken: 5 });
    const [own, usual] = (await confs()) as [DeckConfigId, DeckConfigId];
    expect(usual).toBe(1);
    expect(own).not.toBe(1);
    expect(await DeckRepository.readDeckConfig(database, own)).toMatchObject({ id: own, maxTaken: 5 });
    expect(await DeckRepository.readDeckConfig(database, usual)).toBeUndefined();

    await save(id, { id: own, maxTaken: 6 });
    expect(await confs()).toEqual([own, 1]);
    expect(await DeckRepository.readDeckConfig(database, own)).toMatchObject({ maxTaken: 6 });

    const common = new TextEncoder().encode(JSON.stringify({ conf: own }));
    await write((transaction) =>
      transaction.runStatement("UPDATE decks SET common = ? WHERE id = ?", [common, defaultDeckId]),
    );
    await save(id, { id: own, maxTaken: 7 });
    await create("B", { options: deckConfig({ id: own, maxTaken: 8 }), now: now + 5 });
    expect((await confs())[2]).toBe(own);
    expect(await DeckRepository.readDeckConfig(database, own)).toMatchObject({ maxTaken: 6 });
  });

  it("also change for the decks below it that had the same options", async () => {
    const id = await create("A");
    await create("A::b");
    await create("A::c", { options: deckConfig({ id: 2 as DeckConfigId, name: "c" }), now });
    await create("A::d", { options: deckConfig({ id: 3 as DeckConfigId, maxTaken: 9 }), now });
    await create("AB");
    const seconds = async () =>
      Promise.all(
        (await confs()).map(async (conf) => (await DeckRepository.readDeckConfig(database, conf))?.maxTaken),
      );
    await save(id, { id: 1 as DeckConfigId, maxTaken: 5 });
    expect(await seconds()).toEqual([5, 5, 5, 9, undefined, undefined]);
    await create("A::b::new");
    expect(await seconds()).toEqual([5, 5, 5, 5, 9, undefined, undefined]);
    await save(id, { id: (await confs())[0]!, maxTaken: 6 });
    expect(await seconds()).toEqual([6, 6, 6, 6, 9, undefined, undefined]);
  });
});

it("lists a deck with unreadable settings, with the default ones", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const id = await create("A");
  for (const damaged of ["[1]", "{", '{"conf":"x"}', "\xff"]) {
    const common = Uint8Array.from(damaged, (character) => character.charCodeAt(0));
    await write((transaction) =>
      transaction.runStatement("UPDATE decks SET common = ? WHERE id = ?", [common, id]),
    );
    expect((await DeckRepository.getAllDecks(database))[0]).toMatchObject({ name: "A", conf: 1, desc: "" });
  }
  expect(console.warn).toHaveBeenCalledTimes(4);
});

it("finds a deck with those below it", async () => {
  const id = await create("A");
  const below = await create("A::b::c");
  await create("AB");
  expect(await deckIdsWithDescendants(database, id)).toEqual([id, expect.any(Number), below]);
  expect(await deckIdsWithDescendants(database, id, false)).toEqual([id]);
  expect(await deckIdsWithDescendants(database, 99 as DeckId)).toEqual([]);
});
