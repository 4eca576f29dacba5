/*
 * Loads the editor's starting state from a real test collection that holds one note, two
 * additional note types and a deck. The `load` helper builds all this anew for each call,
 * optionally alters it with one SQL statement, and then calls `loadInitial`. The tests cover
 * existing notes, whose type and texts must survive, and new notes, whose deck and type depend on
 * the params.
 */
import { expect, it } from "vitest";
import { type CardId, type DeckId, defaultDeckId, type NotetypeId } from "../../core/db/ids";
import {
  type AnkiNotetype,
  ankiNotetype,
  cardTemplate,
  noteField,
  StockKind,
} from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { addTestCards } from "../schedule/addTestCards";
import type { CreateCardState } from "./CreateCardState";
import { loadInitial } from "./loadInitial";

const verbs = 7 as DeckId;
const stock = (kind: keyof typeof StockKind) => stockNotetypeForKind(StockKind[kind]).id;

/** As in an import: of a built-in kind, but with its own fields and templates. */
const vocabulary: AnkiNotetype = ankiNotetype({
  id: 41 as NotetypeId,
  name: "imported",
  originalStockKind: StockKind.basic,
  flds: ["Word", "Meaning", "Example"].map((name, ord) => noteField({ name, ord })),
  tmpls: [cardTemplate({ name: "card", ord: 0, qfmt: "{{Word}}", afmt: "" })],
});

/**
 * `did` names the deck where new notes of this type start unless one was requested.
 */
const ofVerbs: AnkiNotetype = {
  ...vocabulary,
  id: 42 as NotetypeId,
  name: "verbs",
  originalStockKind: StockKind.none,
  did: verbs,
};

/**
 * `before` runs after the card is added and just before loading, so a test can put the collection
 * into a state that the helpers would not create. By default, card 1 is opened.
 */
async function load(
  { mid = stock("basic"), fields, before }: { mid?: NotetypeId; fields: string[]; before?: string },
  params: Parameters<typeof loadInitial>[1] = { cardId: 1 as CardId },
): Promise<CreateCardState> {
  const database = await openTestCollection();
  await database.runInDatabaseTransaction(async (transaction) => {
    for (const notetype of [vocabulary, ofVerbs])
      await AnkiNotetypeRepository.addNotetype(transaction, notetype, { now: Date.now() });
    // The deck needs a row of its own, because `loadInitial` looks up the card's deck id among the
    // stored decks.
    await transaction.runStatement(
      "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (?, 'Verbs', 0, -1, x'', x'')",
      [verbs],
    );
  });
  await addTestCards(database, [{ did: verbs, mid, fields }]);
  if (before) await database.runInDatabaseTransaction((transaction) => transaction.runStatement(before));
  return loadInitial(database, params);
}

// Type 99 does not exist in the collection, so only those two notes are judged by their texts. "A.
// 3" and "B. 4" with the answer "b" pass as a choice question. "a dog" does not, although its
// answer is a single letter, and its type stays `undefined`. The first two notes keep their stored
// type even though their backs look like options.
it.each<[string, Parameters<typeof load>[0], NotetypeId | undefined]>([
  [
    "an imported note",
    { mid: vocabulary.id, fields: ["aller", "A. to go<br>B. to come", "A"] },
    vocabulary.id,
  ],
  ["a plain note whose back looks like options", { fields: ["?", "A. 3<br>B. 4", "B"] }, stock("basic")],
  [
    "options without their note type",
    { mid: 99 as NotetypeId, fields: ["?", "A. 3<br>B. 4", "b"] },
    stock("choice"),
  ],
  ["a dog without its note type", { mid: 99 as NotetypeId, fields: ["un chien", "a dog", "a"] }, undefined],
])("keeps the type and the texts of %s", async (_, note, notetype) => {
  // The spaces around and between the tags must not produce empty tags.
  const state = await load({ ...note, before: "UPDATE notes SET tags = ' fr  verbs '" });
  expect(state).toMatchObject({
    noteId: 1,
    fields: note.fields,
    tags: ["fr", "verbs"],
    hasChosenDeck: false,
  });
  expect(state.selectedNotetype?.id).toBe(notetype);
  // No deck was requested, so this one comes from the card.
  expect(state.selectedDeck?.name).toBe("Verbs");
});

it("starts a new note as requested, or if the card's note is missing", async () => {
  // These params name neither a card nor a note, so the stored note is ignored and both fields
  // start empty.
  const requestedNote = await load({ fields: ["a", "b"] }, { deckId: verbs, notetypeId: stock("cloze") });
  expect(requestedNote).toMatchObject({ fields: ["", ""], selectedDeck: { id: verbs } });
  expect([requestedNote.noteId, requestedNote.selectedNotetype?.id]).toEqual([undefined, stock("cloze")]);

  // The card remains when its note is deleted. It still supplies the deck, while the type falls
  // back to the first available one.
  const newNote = await load({ fields: ["a", "b"], before: "DELETE FROM notes" });
  expect(newNote).toMatchObject({ fields: ["", ""], selectedDeck: { id: verbs } });
  // The card still refers to its note id, but the new state must not carry it.
  expect([newNote.noteId, newNote.selectedNotetype?.id]).toEqual([undefined, stock("basic")]);
});

it("starts a new note in the deck of its type, unless another deck was requested", async () => {
  const deckOf = async (params: Parameters<typeof loadInitial>[1]) =>
    (await load({ fields: ["a", "b"] }, { notetypeId: ofVerbs.id, ...params })).selectedDeck?.id;
  // The last deck is only a fallback, so the type's own deck replaces it.
  expect(await deckOf({ lastDeckId: defaultDeckId })).toBe(verbs);
  // A requested deck counts as chosen and wins over the type's deck.
  expect(await deckOf({ deckId: defaultDeckId })).toBe(defaultDeckId);
});
