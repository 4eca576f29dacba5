import { expect, it } from "vitest";
import { provideDatabase } from "../../core/db/appDatabaseProvider";
import { type DeckId, defaultDeckId } from "../../core/db/ids";
import { noteJobs } from "../../core/db/notes/noteJobs";
import { StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { createContainer } from "../../core/state/createContainer";
import { mediaStoreProvider, preferenceStoreProvider } from "../../core/state/services";
import type { MediaStore } from "../../platform/MediaStore";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import type { CreateCardState } from "./CreateCardState";
import { findProblem, saveCard } from "./saveCard";

const note = (kind: keyof typeof StockKind, ...fields: string[]): CreateCardState => ({
  selectedDeck: { id: defaultDeckId as DeckId, name: "Default" },
  hasChosenDeck: false,
  selectedNotetype: stockNotetypeForKind(StockKind[kind]),
  fields,
  tags: [],
});

const stored = (state: CreateCardState): CreateCardState => ({
  ...state,
  stored: { notetype: state.selectedNotetype, fields: state.fields, tags: "", sfld: "", csum: 0, cards: [] },
});
const tenOptions = [..."ABCDEFGHIJ"].map((letter) => `${letter}. ${letter}${letter}`).join("<br>");

it.each<[string, CreateCardState, string | undefined]>([
  ["a front with only spaces", note("basic", " <br>&nbsp;", "b"), "Fill in the front or question first"],
  ["a front that is a sound", note("basic", "[sound:a.mp3]", ""), undefined],
  ["a text without blanks", note("cloze", "Rome", ""), "Choose at least one word to blank out"],
  ["a text without blanks, answered on the back", note("cloze", "Rome", "Italy"), undefined],
  ["one option", note("choice", "?", "A. x", "A", ""), "A choice question needs at least 2 options"],
  ["no correct answer", note("choice", "?", "A. x<br>B. y", "", ""), "Mark the correct answer"],
  [
    "the last of ten stored options as the answer",
    stored(note("choice", "?", tenOptions, "J", "")),
    undefined,
  ],
  ["an answer in another word", note("choice", "?", "A. 对<br>B. 错", "√", ""), undefined],
  [
    "an answer that names no option",
    note("choice", "?", "A. x<br>B. y", "See page 3", ""),
    "Mark the correct answer",
  ],
  [
    "a stored answer that names no option",
    stored(note("choice", "?", "A. x<br>B. y", "See page 3", "")),
    undefined,
  ],
  [
    "a stored answer that no longer names an option",
    {
      ...stored(note("choice", "?", "A. Paris<br>B. Rome", "B. It is in Italy.", "")),
      fields: ["?", "A. Milan is<br>B. Rome", "B. It is in Italy.", ""],
    },
    "Mark the correct answer",
  ],
  [
    "an empty option as the answer",
    note("choice", "?", "A. x<br>B. y", "D", ""),
    "Option D is marked correct, but it's empty",
  ],
  [
    "a picture without masks",
    note("imageOcclusion", '<img src="a.png">', ""),
    "Cover at least one part of the image",
  ],
  ["no deck", { ...note("basic", "a", "b"), selectedDeck: undefined }, "Choose the deck for this card"],
])("reports what a card lacks: %s", (_, state, problem) => {
  expect(findProblem(state)?.text.en).toBe(problem);
});

it("numbers the blanks of a new note in reading order, and omits empty options", async () => {
  const database = await openTestCollection(noteJobs);
  const app = createContainer([
    provideDatabase(database),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    mediaStoreProvider.provide({} as MediaStore),
  ]);
  await app.set(saveCard, note("cloze", "{{c2::Rome}} {{c1::Paris}}", ""));
  await app.set(saveCard, note("choice", "?", "A. x<br>\nB. <br>\nC. z", "C", ""));
  await app.set(saveCard, note("choice", "?", "A. x<br>\nB. <br>\nC. z", "Not C", ""));
  const rows = await database.runSelect<{ flds: string }>("SELECT flds FROM notes ORDER BY id");
  expect(rows.map(({ flds }) => flds.split("\x1f"))).toEqual([
    ["{{c1::Rome}} {{c2::Paris}}", ""],
    ["?", "A. x<br>\nB. z", "B", ""],
    ["?", "A. x<br>\nB. <br>\nC. z", "Not C", ""],
  ]);
});
