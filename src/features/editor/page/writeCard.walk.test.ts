import fc from "fast-check";
import { createElement } from "react";
import { flushSync } from "react-dom";
import { expect, it } from "vitest";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { AppDatabase } from "../../../core/db/engine/AppDatabase";
import type { DeckId, NoteId, NotetypeId } from "../../../core/db/ids";
import { noteJobs } from "../../../core/db/notes/noteJobs";
import { changedCards, readStoredNote } from "../../../core/db/notes/noteWrites";
import {
  type AnkiNotetype,
  ankiNotetype,
  cardTemplate,
  noteField,
} from "../../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { hasClozeCards } from "../../../core/db/notetypes/collectClozeOrdinals";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { isBasic } from "../../../core/db/notetypes/notetypeKinds";
import { buildStockNotetypes } from "../../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { splitTags } from "../../../core/db/tags";
import { createContainer } from "../../../core/state/createContainer";
import { mediaStoreProvider, preferenceStoreProvider } from "../../../core/state/services";
import { takeWalks } from "../../../core/takeWalks";
import { optionLetter } from "../../../core/text/choice";
import { revealClozes } from "../../../core/text/cloze";
import { AppToast } from "../../../core/ui/AppToast";
import { runHooks } from "../../../core/ui/runHooks";
import type { MediaStore } from "../../../platform/MediaStore";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { deckListProvider } from "../../decks/deckListProvider";
import { addTestCards } from "../../schedule/addTestCards";
import { type CreateCardState, hasReverseCard, withField } from "../CreateCardState";
import { withDraft } from "../cardDrafts";
import { minOptions } from "../choiceOptions";
import { withLastChoices } from "../lastCard";
import { loadInitial } from "../loadInitial";
import type { CreateCardParams } from "../pages";
import { countDropped, undoNotetypeSwitch } from "../selectNotetype";
import { useCardForm } from "./useCardForm";
import { useChoiceOptions } from "./useChoiceOptions";
import { useNotetypeSwitch } from "./useNotetypeSwitch";

const ownNotetype = (id: number, name: string, ...fields: string[]): AnkiNotetype =>
  ankiNotetype({
    id: id as NotetypeId,
    name,
    flds: fields.map((name, ord) => noteField({ name, ord })),
    tmpls: [cardTemplate({ name, ord: 0, qfmt: `{{${fields[0]}}}`, afmt: "" })],
  });
const decks = [7, 8] as DeckId[];
const notetypes = [
  ...buildStockNotetypes("en"),
  ownNotetype(41, "Vocabulary", "Word", "Meaning", "Example", "Comments"),
  ownNotetype(42, "Imported choice", "Stem", "Options", "Answer", "Source", "Explanation"),
  { ...ownNotetype(43, "Of another deck", "Front", "Back", "Source"), did: decks[1] },
];

const notetypeNames = notetypes.map(({ name }) => name);
const notetypeCalled = (name: string) => notetypes.find((notetype) => notetype.name === name);

/** The editor without its look. */
class Editor {
  close?: () => void;
  form!: ReturnType<typeof useCardForm>;
  selectNotetype!: ReturnType<typeof useNotetypeSwitch>;
  /** Only for a choice question. */
  choice!: ReturnType<typeof useChoiceOptions>;
  private readonly preferences = memoryPreferenceStore();
  private readonly container;

  constructor(readonly database: AppDatabase) {
    this.container = createContainer([
      appDatabaseProvider.provide(database),
      preferenceStoreProvider.provide(this.preferences),
      mediaStoreProvider.provide({} as MediaStore),
    ]);
  }

  async loadDecks() {
    await this.container.set(deckListProvider);
  }

  get state(): CreateCardState {
    return this.form.latest();
  }

  async open(params: CreateCardParams) {
    this.close?.();
    const fresh = await loadInitial(this.database, withLastChoices(this.preferences, params));
    const start = await withDraft(fresh, this.preferences, this.database, params);
    const Choice = () => {
      this.choice = useChoiceOptions({ state: this.form.state, onChange: this.form.change });
      return null;
    };
    this.close = runHooks(this.container, () => {
      this.form = useCardForm(start, () => {});
      this.selectNotetype = useNotetypeSwitch(this.form);
      const { selectedNotetype } = this.form.state;
      if (!selectedNotetype || noteLayout(selectedNotetype).editor !== "choice") return null;
      return createElement(Choice, { key: selectedNotetype.id });
    });
  }
}

/** The model of one card: what the learner has written, which must be shown and stored. */
interface Card {
  notetype: AnkiNotetype;
  /** Texts with the field in which they were written. Options are separate. */
  texts: { notetype: AnkiNotetype; position: number; text: string }[];
  options: { text: string; isCorrect: boolean }[];
  /** The field that adds a reversed card. */
  reverse: string;
  tags: string[];
  /** What is stored. */
  saved?: { notetype: AnkiNotetype; front: string; tags: string[] };
  /** `undefined` until the learner chooses one. */
  deckId?: DeckId;
}

interface Model {
  /** The open card. */
  card: Card;
  /** `undefined` for a new card. */
  noteId?: NoteId;
  /** The other cards, as the learner has left them. */
  readonly others: Map<NoteId | undefined, Card>;
  readonly savedIds: NoteId[];
  /** Starts at 10, so that no word contains another one. */
  wordCount: number;
}

const cardOf = (notetype: AnkiNotetype, parts: Partial<Card> = {}): Card => ({
  notetype,
  texts: [],
  options: [],
  reverse: "y",
  tags: [],
  ...parts,
});

const isChoice = (notetype: AnkiNotetype) => noteLayout(notetype).editor === "choice";
const roleAt = (notetype: AnkiNotetype, at: number) =>
  Object.entries(noteLayout(notetype).positions).find(([, position]) => position === at)?.[0];
const isTyped = (notetype: AnkiNotetype, position: number) =>
  position < notetype.flds.length &&
  !["options", "answer", "addReverse"].includes(roleAt(notetype, position) ?? "");

/** Where a text must be shown: in its own field, and in that with the same role in another note type. */
function placeOf({ notetype, position }: Card["texts"][number], shown: AnkiNotetype): number | undefined {
  if (notetype.id === shown.id) return position;
  const role = roleAt(notetype, position);
  return role ? (noteLayout(shown).positions as Record<string, number>)[role] : undefined;
}

const shownAs = (text: string, notetype: AnkiNotetype) =>
  hasClozeCards(notetype) ? text : revealClozes(text);

function hiddenTexts({ texts, options }: Card, { fields }: CreateCardState): string[] {
  const shown = fields.map(revealClozes);
  return [...texts, ...options].flatMap(({ text }) =>
    text && !shown.some((field) => field.includes(revealClozes(text))) ? text : [],
  );
}

/** Compares what the editor shows with what the learner has written. */
function compare({ card, noteId }: Model, editor: Editor) {
  const { selectedNotetype, selectedDeck, fields, tags } = editor.state;
  expect(editor.state.noteId).toBe(noteId);
  expect(selectedNotetype?.id).toBe(card.notetype.id);
  for (const written of card.texts) {
    const position = placeOf(written, card.notetype);
    if (position !== undefined) expect(fields[position]).toBe(shownAs(written.text, card.notetype));
  }
  if (isChoice(card.notetype)) {
    const { options, answer } = editor.choice;
    const shown = options.map((text, index) => ({ text, isCorrect: answer.includes(optionLetter(index)) }));
    const isUsed = ({ text, isCorrect }: Card["options"][number]) => text !== "" || isCorrect;
    expect(shown.slice(0, shown.findLastIndex(isUsed) + 1)).toEqual(
      card.options.slice(0, card.options.findLastIndex(isUsed) + 1),
    );
  }
  const { addReverse } = noteLayout(card.notetype).positions;
  if (addReverse !== undefined) expect(fields[addReverse]).toBe(card.reverse);
  expect(tags).toEqual(card.tags);
  if (card.deckId) expect(selectedDeck?.id).toBe(card.deckId);
  if (hiddenTexts(card, editor.state).length > 0) expect(countDropped(editor.state)).toBeGreaterThan(0);
}

/** Opens another card, or a new one, and leaves the present one as it is. */
async function open(model: Model, editor: Editor, params: CreateCardParams = {}) {
  model.others.set(model.noteId, model.card);
  await editor.open(params);
  const notetype = editor.state.selectedNotetype!;
  const card = model.others.get(params.noteId);
  model.others.delete(params.noteId);
  model.noteId = params.noteId;
  // Nothing is kept of a new card without a text.
  const isKept = params.noteId || [...(card?.texts ?? []), ...(card?.options ?? [])].some(({ text }) => text);
  model.card = card && isKept ? card : cardOf(notetype);
  if (params.deckId) model.card.deckId = params.deckId;
  // A draft changes to the requested note type.
  if (notetype.id === params.notetypeId) model.card.notetype = notetype;
}

const readCards = (database: AppDatabase, noteId: NoteId) =>
  database.runSelect<{ id: number; ord: number; ivl: number; did: DeckId }>(
    "SELECT id, ord, ivl, did FROM cards WHERE nid = ? ORDER BY ord",
    [noteId],
  );

/** @param typed What the learner types while the card is being stored. */
async function save(model: Model, editor: Editor, startsNew: boolean, typed = "") {
  const { card, noteId } = model;
  const { notetype, tags } = card;
  const reverse = noteLayout(notetype).positions.addReverse === undefined ? "y" : card.reverse;
  const { state, database } = editor;
  const cardsBefore = noteId ? await readCards(database, noteId) : [];
  const saving = editor.form.save({ startsNew });
  const [before = ""] = state.fields;
  if (typed) change(editor, (now) => withField(now, 0, before + typed));
  if (!(await saving).isSaved) {
    if (typed) replaceText(card, 0, before, before + typed);
    return;
  }

  const notes = await database.runSelect<{ id: NoteId }>("SELECT id FROM notes");
  const savedId = noteId ?? notes.find(({ id }) => !model.savedIds.includes(id))?.id;
  // Nothing is stored if the learner has written nothing since the last card.
  if (savedId) {
    const stored = (await readStoredNote(database, savedId))!;
    const cards = await readCards(database, savedId);
    // In a new note, blanks are numbered in the order of the text.
    const comparable = (text = "") => (noteId ? text : revealClozes(text));
    const texts = stored.fields.flatMap((text, position) =>
      isTyped(notetype, position) ? { notetype, position, text } : [],
    );
    for (const { position, text } of texts) expect(comparable(text)).toBe(comparable(state.fields[position]));
    expect(splitTags(stored.tags)).toEqual(tags);

    const removed = state.stored
      ? changedCards(state.stored, { notetype, fields: state.fields }).removed
      : [];
    const remaining = cardsBefore.filter(({ id }) => !removed.some((card) => card.id === id));
    for (const { did, ...card } of remaining)
      expect(cards).toContainEqual({ ...card, did: state.hasChosenDeck ? state.selectedDeck!.id : did });
    if (!noteId) expect(new Set(cards.map(({ did }) => did))).toEqual(new Set([state.selectedDeck!.id]));

    if (!noteId) model.savedIds.push(savedId);
    const options = isChoice(notetype) ? card.options.filter(({ text }) => text) : [];
    model.noteId = savedId;
    const saved = { notetype, front: stored.fields[0]!, tags };
    model.card = cardOf(notetype, { texts: texts.filter(({ text }) => text), options, reverse, tags, saved });
  }
  if (!startsNew) return open(model, editor);
  model.others.set(model.noteId, model.card);
  model.noteId = undefined;
  const texts = typed ? [{ notetype, position: 0, text: typed }] : [];
  model.card = cardOf(notetype, { texts, reverse, tags, deckId: state.selectedDeck!.id });
}

type Command = fc.AsyncCommand<Model, Editor>;

function step<Choice>(
  name: string,
  choices: fc.Arbitrary<Choice>,
  run: (model: Model, editor: Editor, choice: Choice) => unknown,
  canRun: (model: Model, choice: Choice) => boolean = () => true,
): fc.Arbitrary<Command> {
  return choices.map((choice) => ({
    check: (model) => canRun(model, choice),
    async run(model, editor) {
      await run(model, editor, choice);
      flushSync(() => {});
      compare(model, editor);
    },
    toString: () => [name, ...[choice].flat()].join(" "),
  }));
}

const newWord = (model: Model) => `word${++model.wordCount}`;
const nothing = fc.constant([]);
const index = fc.nat(4);
const change = (editor: Editor, change: (state: CreateCardState) => CreateCardState) =>
  flushSync(() => editor.form.change(change));

function write(
  model: Model,
  editor: Editor,
  position: number,
  how: "more" | "a blank" | "something else" | "nothing",
) {
  const { card } = model;
  const { notetype } = card;
  const before = editor.state.fields[position] ?? "";
  const word = newWord(model);
  const blank = hasClozeCards(notetype) ? `{{c1::${word}}}` : word;
  const text = {
    more: `${before} ${word}`.trim(),
    "a blank": `${before} ${blank}`.trim(),
    "something else": word,
    nothing: "",
  }[how];
  change(editor, (now) => withField(now, position, text));
  replaceText(card, position, before, text);
}

function replaceText(card: Card, position: number, before: string, text: string) {
  const { notetype } = card;
  card.texts = card.texts.filter((written) => !before || shownAs(written.text, notetype) !== before);
  if (text) card.texts.push({ notetype, position, text });
}

function writeOption(model: Model, editor: Editor, index: number) {
  const text = newWord(model);
  flushSync(() => editor.choice.write(index, text));
  optionAt(model, index).text = text;
}

function markOption(model: Model, editor: Editor, index: number) {
  flushSync(() => editor.choice.toggle(optionLetter(index)));
  const option = optionAt(model, index);
  option.isCorrect = !option.isCorrect;
}

function optionAt({ card: { options } }: Model, index: number) {
  while (options.length <= index) options.push({ text: "", isCorrect: false });
  return options[index]!;
}

/** Notes of a package, whose answer and blank differ from those that the editor writes. */
const importedNotes = [
  { name: "Choice", ord: 0, fields: ["capital of France?", "A. Rome<br>B. Paris", "Paris", ""] },
  { name: "Text Mask", ord: 1, fields: ["{{c2::Rome}} is in Italy", ""] },
];

function importedCard({ name, fields: [text = "", options] }: (typeof importedNotes)[number]): Card {
  const notetype = notetypeCalled(name)!;
  return cardOf(notetype, {
    texts: [{ notetype, position: 0, text }],
    options: options
      ? [
          { text: "Rome", isCorrect: false },
          { text: "Paris", isCorrect: true },
        ]
      : [],
    saved: { notetype, front: text, tags: [] },
  });
}

const steps = [
  step(
    "choose type",
    fc.constantFrom(...notetypeNames),
    ({ card }, editor, name) => {
      const next = notetypeCalled(name)!;
      const isLocked = hasReverseCard(editor.state) && isBasic(next);
      flushSync(() => editor.selectNotetype(next));
      if (isLocked) return;
      card.notetype = next;
      if (next.did && !card.deckId && !editor.state.noteId)
        expect(editor.state.selectedDeck?.id).toBe(next.did);
    },
    ({ card }, name) => card.notetype.name !== name,
  ),
  step("undo", nothing, ({ card }, editor) => {
    let hidden = hiddenTexts(card, editor.state);
    if (countDropped(editor.state) === 0) return;
    // Each hidden text returns at some time.
    for (let count = 0; count === 0 || (hidden.length > 0 && count < notetypes.length); count++) {
      change(editor, undoNotetypeSwitch);
      const stillHidden = hiddenTexts(card, editor.state);
      hidden = hidden.filter((text) => stillHidden.includes(text));
    }
    expect(hidden).toEqual([]);
    card.notetype = editor.state.selectedNotetype!;
  }),
  step(
    "write",
    fc.tuple(index, fc.constantFrom("more", "a blank", "something else", "nothing")),
    (model, editor, [position, how]) => write(model, editor, position, how),
    ({ card }, [position]) => isTyped(card.notetype, position),
  ),
  step("fill in", nothing, (model, editor) => {
    const { notetype } = model.card;
    if (isChoice(notetype)) {
      writeOption(model, editor, 0);
      writeOption(model, editor, 1);
      if (editor.choice.answer.length === 0) markOption(model, editor, 1);
    }
    const { question, picture, masks } = noteLayout(notetype).positions;
    for (const position of [question, picture, masks])
      if (position !== undefined) write(model, editor, position, "a blank");
  }),
  step(
    "option",
    fc.tuple(index, fc.constantFrom("write", "mark", "delete", "add")),
    (model, editor, [index, what]) => {
      const { options } = editor.choice;
      if (what === "add") flushSync(() => editor.choice.add());
      else if (index >= options.length) return;
      else if (what === "write") writeOption(model, editor, index);
      else if (what === "mark") markOption(model, editor, index);
      else if (options.length > minOptions) {
        flushSync(() => editor.choice.remove(index));
        model.card.options.splice(index, 1);
      }
    },
    ({ card }) => isChoice(card.notetype),
  ),
  step("tag", fc.constantFrom("a", "b"), ({ card }, editor, tag) => {
    card.tags = card.tags.includes(tag) ? card.tags.filter((each) => each !== tag) : [...card.tags, tag];
    change(editor, (now) => ({ ...now, tags: card.tags }));
  }),
  step("choose deck", fc.constantFrom(...decks), ({ card }, editor, deckId) => {
    card.deckId = deckId;
    change(editor, (now) => ({
      ...now,
      selectedDeck: { id: deckId, name: `Deck ${deckId}` },
      hasChosenDeck: true,
    }));
  }),
  step(
    "reversed card",
    nothing,
    ({ card }, editor) => {
      if (hasReverseCard(editor.state)) return;
      card.reverse = card.reverse ? "" : "y";
      const { addReverse } = noteLayout(card.notetype).positions;
      change(editor, (now) => withField(now, addReverse!, card.reverse));
    },
    ({ card }) => noteLayout(card.notetype).positions.addReverse !== undefined,
  ),
  step("save", nothing, (model, editor) => save(model, editor, false)),
  step(
    "save and continue",
    fc.constantFrom("", "and type"),
    (model, editor, typed) => save(model, editor, true, typed && newWord(model)),
    ({ noteId }) => noteId === undefined,
  ),
  step(
    "open new card",
    fc.tuple(fc.constantFrom("", ...notetypeNames), fc.constantFrom(undefined, ...decks)),
    (model, editor, [name, deckId]) => open(model, editor, { notetypeId: notetypeCalled(name)?.id, deckId }),
  ),
  step("open saved card", index, (model, editor, index) =>
    open(model, editor, { noteId: model.savedIds[index] }),
  ),
  step("update of a deck", index, async (model, { database }, index) => {
    const id = model.savedIds[index];
    const card = model.others.get(id);
    if (id === undefined || !card?.saved) return;
    const { notetype, front, tags } = card.saved;
    const { options, masks } = noteLayout(notetype).positions;
    // Their fields depend on each other, so that a draft replaces the whole update.
    if (options !== undefined || masks !== undefined) return;
    const update = { notetype, front: newWord(model), tags: ["updated"] };
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement(
        "UPDATE notes SET tags = ' updated ', flds = ? || substr(flds, instr(flds, char(31))) WHERE id = ?",
        [update.front, id],
      ),
    );
    // A draft keeps what was changed in it.
    if (card.tags.join() === tags.join()) card.tags = update.tags;
    if (card.notetype.id === notetype.id)
      for (const written of card.texts)
        if (written.text === front && written.notetype.id === notetype.id) written.text = update.front;
    card.saved = update;
  }),
];

// Otherwise, each toast is logged.
AppToast.subscribe(() => {});
const database = await openTestCollection(noteJobs);
await database.runInDatabaseTransaction(async (transaction) => {
  for (const notetype of notetypes.filter(({ preventDeletion }) => !preventDeletion))
    await AnkiNotetypeRepository.addNotetype(transaction, notetype, { now: 0 });
  for (const id of decks)
    await transaction.runStatement(
      "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (?1, 'Deck ' || ?1, 0, -1, x'', x'')",
      [id],
    );
  // As if each card had been studied.
  await transaction.runStatement(
    "CREATE TRIGGER study AFTER INSERT ON cards BEGIN UPDATE cards SET ivl = id % 1000 WHERE id = NEW.id; END",
  );
});

it("loses nothing that a learner writes into a card, and stores what it shows", async () => {
  let editor: Editor | undefined;
  await takeWalks(
    steps,
    async () => {
      editor?.close?.();
      editor = new Editor(database);
      await database.runInDatabaseTransaction(async (transaction) => {
        await transaction.runStatement("DELETE FROM notes");
        await transaction.runStatement("DELETE FROM cards");
      });
      const savedIds: number[] = await addTestCards(
        database,
        importedNotes.map(({ name, ...note }) => ({ ...note, mid: notetypeCalled(name)!.id })),
      );
      await editor.loadDecks();
      await editor.open({});
      const card = cardOf(editor.state.selectedNotetype!);
      const others = new Map(importedNotes.map((note, index) => [savedIds[index], importedCard(note)]));
      return { model: { card, others, savedIds, wordCount: 10 }, real: editor };
    },
    { runs: 100, maxSteps: 30 },
  );
});
