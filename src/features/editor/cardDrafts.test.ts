/*
 * Stores drafts with `keepDraft` in a memory-backed preference store and restores them with
 * `withDraft` against a test collection. Between the two steps, the tests change what the draft
 * depends on: the stored note, the requested note type or the fields of the type. The state passed
 * to `withDraft` stands for the editor as it opens now, and it supplies whatever the draft left
 * out.
 */
import { expect, it } from "vitest";
import { changeCollection } from "../../core/db/engine/changeCollection";
import type { DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import { ankiNotetype, cardTemplate, noteField, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { splitTags } from "../../core/db/tags";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { type CreateCardState, freshFields, nextNote } from "./CreateCardState";
import { draftTexts, dropDraft, keepDraft, withDraft } from "./cardDrafts";

const notetype = stockNotetypeForKind(StockKind.optionalReversed);
const fresh: CreateCardState = {
  selectedDeck: { id: 1 as DeckId, name: "Default" },
  hasChosenDeck: false,
  selectedNotetype: notetype,
  fields: freshFields(notetype),
  tags: [],
};
/**
 * Without a `noteId`, this draft is stored under the key for new notes.
 */
const typed = { ...fresh, fields: ["a", "", "y"], tags: ["t"] };

it("keeps a draft for each note until it is saved or discarded", async () => {
  const store = memoryPreferenceStore();
  const database = await openTestCollection();
  // The `noteId` gives this draft its own entry, so it does not replace the one of the new note.
  const edited = { ...typed, noteId: 7 as NoteId, fields: ["b", "c", ""] };
  keepDraft(store, typed);
  keepDraft(store, edited);
  expect(await withDraft(fresh, store, database)).toMatchObject({ fields: ["a", "", "y"], tags: ["t"] });
  expect(await withDraft({ ...fresh, noteId: 7 as NoteId }, store, database)).toMatchObject({
    fields: ["b", "c", ""],
  });
  expect(draftTexts(store)).toContain("b");

  dropDraft(store, 7 as NoteId);
  // A state without content deletes the draft that is stored under its key. Here that is the entry
  // of the new note, the last one left.
  keepDraft(store, nextNote(typed));
  // `toBe` checks identity: without a draft, `withDraft` returns the very object it was given.
  expect(await withDraft(fresh, store, database)).toBe(fresh);
  expect(draftTexts(store)).toBe("");
});

it("keeps the deck and tags that a note got in a list of cards after its draft was stored", async () => {
  const store = memoryPreferenceStore();
  const database = await openTestCollection();
  // Opens note 7 as the editor would after loading it: `stored` and the editable values agree, so
  // nothing counts as changed yet.
  const open = (deck: number, tags: string): CreateCardState => {
    const stored = { notetype, fields: ["a", "b", ""], tags, sfld: "a", csum: 0, cards: [] };
    const selectedDeck = { id: deck as DeckId, name: `Deck ${deck}` };
    return {
      ...fresh,
      noteId: 7 as NoteId,
      stored,
      selectedDeck,
      fields: stored.fields,
      tags: splitTags(tags),
    };
  };
  // Only the first field differs from `stored`. The draft therefore omits deck and tags, and lists
  // positions 1 and 2 as unchanged.
  keepDraft(store, { ...open(1, " old "), fields: ["typed", "b", ""] });
  // Deck 2 and the tag "new" come from the state opened later, because the draft has no values to
  // override them. "typed" comes from the draft, and "b" from the stored note.
  expect(await withDraft(open(2, " old new "), store, database)).toMatchObject({
    selectedDeck: { id: 2 },
    fields: ["typed", "b", ""],
    tags: ["old", "new"],
  });
});

it("converts a draft to the requested note type, unless text would be lost", async () => {
  const store = memoryPreferenceStore();
  const database = await openTestCollection();
  keepDraft(store, typed);
  const open = async (kind: number) => {
    const requestedType = stockNotetypeForKind(kind);
    const state = { ...fresh, selectedNotetype: requestedType, fields: freshFields(requestedType) };
    // Passing `notetypeId` is what triggers the conversion. Without it, `withDraft` would return
    // the draft with its own type.
    const { selectedNotetype, fields } = await withDraft(state, store, database, {
      notetypeId: requestedType.id,
    });
    return [selectedNotetype?.originalStockKind, fields[0]];
  };
  expect(await open(StockKind.cloze)).toEqual([StockKind.cloze, "a"]);
  // Some text would have no field in this type, so `countDropped` is not 0 and the draft keeps its
  // own type.
  expect(await open(StockKind.imageOcclusion)).toEqual([StockKind.optionalReversed, "a"]);
});

// Without ids, "Word" and "Example" are found by name, and "Term" takes the text of "Meaning",
// which had the same position 1. With ids, "Term" has moved to position 2, and only id 2 still
// links it to "Meaning". "Picture" has no origin in either case and stays empty.
it.each([
  { after: ["Example", "Term", "Word", "Picture"], texts: ["le chien dort", "dog", "chien", ""] },
  {
    after: ["Word", "Picture", "Term", "Example"],
    ids: [1, 4, 2, 3],
    texts: ["chien", "", "dog", "le chien dort"],
  },
])(
  "restores texts to the right fields after these have become $after",
  async ({ after: names, ids, texts }) => {
    const store = memoryPreferenceStore();
    const database = await openTestCollection();
    const withFields = (names: string[], ids: number[] = []) =>
      ankiNotetype({
        id: 77 as NotetypeId,
        name: "Words",
        flds: names.map((name, ord) => noteField({ name, ord, id: ids[ord] })),
        tmpls: [cardTemplate({ name: "Card", ord: 0, qfmt: "{{Word}}", afmt: "" })],
      });
    // The old fields get ids only in the case that lists ids; otherwise both versions of the type
    // go without.
    const before = withFields(["Word", "Meaning", "Example"], ids && [1, 2, 3]);
    keepDraft(store, { ...fresh, selectedNotetype: before, fields: ["chien", "dog", "le chien dort"] });

    const after = withFields(names, ids);
    // Only the changed type enters the collection. It has the same id 77, so the draft finds it
    // there and must rely on the field names and ids that it stored itself.
    await changeCollection(database, (transaction) =>
      AnkiNotetypeRepository.addNotetype(transaction, after, { now: 0 }),
    );
    const restored = await withDraft(fresh, store, database);
    expect(restored.fields).toEqual(texts);
  },
);
