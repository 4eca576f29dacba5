/*
 * Runs random chains of learner actions on an app container with a test database, and compares the
 * database with a model after each one. The model, called known, has the shape that readCollection
 * returns. An action picks its inputs, changes the app, and works out by simple rules of its own
 * what known must now contain. Action.run moves the clock, supplies the picks and makes the
 * comparison. Imports differ: expectGoodUpdate judges them, and known then takes over what the
 * database holds.
 */
import fc from "fast-check";
import { expect, it } from "vitest";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { type BatchItems, deleteItems, moveItems, setTags } from "../../core/db/batchOperations";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { AppDatabase, DatabaseTransaction } from "../../core/db/engine/AppDatabase";
import { inSeconds } from "../../core/db/engine/inSeconds";
import type { CardId, NoteId, NotetypeId } from "../../core/db/ids";
import { masteredInterval } from "../../core/db/masteredInterval";
import { saveEditedNote, saveNewNotes } from "../../core/db/notes/noteWrites";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { notetypeJobs } from "../../core/db/notetypes/notetypeJobs";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import type { MarketDeckId } from "../../core/net/contract/market";
import { type Container, createContainer } from "../../core/state/createContainer";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { takeWalks } from "../../core/takeWalks";
import { deckSeparator, ownDeckName, parentDeckName } from "../../core/text/deckNames";
import { AppToast } from "../../core/ui/AppToast";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { applyLook } from "../../features/cards/templateLooks";
import { deleteDeck, typedDeckName } from "../../features/decks/deckActions";
import { loadDeckForEditing, newDeck, saveDeck } from "../../features/decks/page/deckForm";
import { collectUnusedMedia } from "../../features/import/collectUnusedMedia";
import { importJobs } from "../../features/import/importJobs";
import { openInMemory } from "../../features/import/read/packageDatabase";
import type { MergePolicy } from "../../features/import/read/packageImport";
import { deleteNotetype, saveNotetypeForm } from "../../features/notetypes/page/notetypeActions";
import {
  editNotetypeForm,
  firstError,
  formErrors,
  type NotetypeForm,
  newNotetypeForm,
  withCopyOf,
  withField,
  withNewField,
  withoutField,
} from "../../features/notetypes/page/notetypeForm";
import { deckDueJobs } from "../../features/schedule/deckDue";
import { markMastered } from "../../features/schedule/markMastered";
import { unsuspendItems } from "../../features/schedule/unsuspendItems";
import { deleteTemplate, saveTemplate } from "../../features/templates/templateActions";
import { fixedClock } from "../../platform/Clock";
import { memoryMediaStore } from "../../platform/MediaStore";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import {
  expectGoodUpdate,
  firstVersions,
  importFile,
  learnersNames,
  nextVersion,
  type PublishedDeck,
  packDeck,
} from "./deckUpdates";
import {
  askedField,
  type Card,
  type Collection,
  cardsOf,
  firstWord,
  type Note,
  type Notetype,
  readCollection,
} from "./readCollection";

/** Chooses one of the items, and tells it in the story of the walk. */
type Pick = <Item>(...items: readonly Item[]) => Item;

/**
 * The state that one walk hands from action to action. The actions change these objects in place,
 * so a reference to known stays valid through the walk.
 */
interface Walker {
  readonly known: Collection;
  /** The decks that can be imported, in their present versions. */
  readonly published: PublishedDeck[];
  /** The note types that the learner has changed. */
  readonly changedTypes: Set<NotetypeId>;
  /** The note types that the learner has created. */
  readonly ownTypes: Set<NotetypeId>;
  /**
   * One line for each finished action, with its picks, to be added to the message of a failure.
   */
  readonly story: string[];
}

interface Step extends Walker {
  readonly app: Container;
  readonly database: AppDatabase;
  readonly now: number;
  readonly pick: Pick;
  /** Runs a change of the learner that the app must not refuse. */
  readonly write: <Value>(change: (transaction: DatabaseTransaction) => Promise<Value>) => Promise<Value>;
}

/**
 * The name must be spelled as it is stored, which holds for names taken from known.
 */
const deckIdOf = async (database: AppDatabase, name: string) =>
  (await DeckRepository.getAllDecks(database)).find((deck) => deck.name === name)!.id;
const notetypeOf = async (database: AppDatabase, id: NotetypeId) =>
  (await AnkiNotetypeRepository.getNotetypeById(database, id))!;

/**
 * The model treats deck names and note type names as equal if they differ in case alone.
 */
const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
/**
 * Includes the deck itself. The separator keeps AB from counting as a part of A.
 */
const isInside = (name: string, top: string) => name === top || name.startsWith(top + deckSeparator);
const newPerDay = (options: number | "default") => (options === "default" ? 20 : options);

/** Adds the missing parents of a deck. Returns its name, with the parents as they are spelled already. */
function addParents(decks: Collection["decks"], name: string): string {
  const parentName = parentDeckName(name);
  if (parentName === undefined) return name;
  // Ignores case, so a new A::B lands under an existing deck a, as a::B.
  let parent = Object.keys(decks).find((other) => isSame(other, parentName));
  if (parent === undefined) {
    parent = addParents(decks, parentName);
    // A new parent takes the options of the deck above it, which the recursion has added by now.
    // For b::A::C in an empty collection, b comes first with the default, then b::A with the
    // options of b.
    decks[parent] = decks[parentDeckName(parent) ?? ""] ?? "default";
  }
  return parent + deckSeparator + ownDeckName(name);
}

/**
 * Moves a deck with its subdecks in the model, and returns false where the app should refuse. All
 * work is done on a copy of the decks until the last check has passed, so a refusal leaves known
 * as it was.
 */
function renameDeck(known: Collection, from: string, to: string): boolean {
  if (from === to) return true;
  const names = Object.keys(known.decks);
  const others = names.filter((name) => !isInside(name, from));
  const isTaken = (name: string) => others.some((other) => isSame(other, name));
  // The deck may take its own name in another case, but not the name of another deck, nor that of
  // one of its subdecks.
  if (isTaken(to) || names.some((name) => name !== from && isSame(name, to))) return false;
  const decks = Object.fromEntries(others.map((name) => [name, known.decks[name]!]));
  // The moved decks are not in this copy. If A becomes A::B, a new parent A is therefore created
  // for it.
  const top = addParents(decks, to);
  // Each subdeck keeps the rest of its name: if A becomes b::A::C, then A::B becomes b::A::C::B.
  const newNames = new Map(
    names.filter((name) => isInside(name, from)).map((name) => [name, top + name.slice(from.length)]),
  );
  if ([...newNames.values()].some(isTaken)) return false;
  for (const [name, newName] of newNames) decks[newName] = known.decks[name]!;
  known.decks = decks;
  for (const card of cardsOf(known)) card.deck = newNames.get(card.deck) ?? card.deck;
  for (const [id, name] of Object.entries(known.marketDecks))
    known.marketDecks[Number(id)] = newNames.get(name) ?? name;
  return true;
}

/**
 * Replaces all names in one pass, so two fields can swap them: "{{Word}} {{Meaning}}" becomes
 * "{{Meaning}} {{Word}}". A name that is not in the map stays.
 */
const renamedTags = (text: string, names: ReadonlyMap<string, string>) =>
  text.replace(/(?<=\{\{)(.*?)(?=\}\})/g, (name) => names.get(name) ?? name);

/** Templates whose question would be empty get no card, but each new note has one. */
function askingTemplates({ templates }: Notetype, { texts }: Note): string[] {
  const asking = templates.filter((template) => texts[askedField(template)]);
  // With no filled question at all, the first template still gives the note its card.
  return asking.length > 0 ? asking : templates.slice(0, 1);
}

const newCard = (deck: string): Card => ({ deck, interval: 0, isSuspended: false });

/** Without notes, a note type loses its designs. */
function forgetNotes({ notes, types }: Collection, isGone: (note: Note) => boolean) {
  // The list is complete before anything is deleted, because the types of the lost notes are
  // needed afterwards. A type may itself be gone already, as in deleteType.
  const gone = Object.entries(notes).filter(([, note]) => isGone(note));
  for (const [id] of gone) delete notes[Number(id) as NoteId];
  for (const [, { type }] of gone)
    if (types[type] && !Object.values(notes).some((note) => note.type === type)) types[type].looks = {};
}

/** Some cards, or some notes with all their cards. */
function pickItems({ known, pick }: Step): { items: BatchItems; cards: Card[]; notes: Note[] } | undefined {
  // Returns the choice twice: as ids for the app, and as the very objects in known, so that a
  // caller can change the model through them.
  const all = Object.entries(known.notes);
  if (all.length === 0) return undefined;
  const kind = pick("a note", "a card", "the notes of a deck", "the cards of a deck");
  if (kind === "a note" || kind === "a card") {
    const [id, note] = all[pick(...all.keys())]!;
    const words = Object.keys(note.cards);
    // A note whose cards were all deleted has no card to offer, so the note is taken instead.
    if (kind === "a note" || words.length === 0)
      return { items: { notes: [Number(id) as NoteId] }, cards: Object.values(note.cards), notes: [note] };
    const card = note.cards[pick(...words)]!;
    return { items: { cards: [card.id as CardId] }, cards: [card], notes: [note] };
  }
  const deck = pick(...Object.keys(known.decks));
  const isThere = (card: Card) => card.deck === deck;
  const inDeck = all.filter(([, { cards }]) => Object.values(cards).some(isThere));
  if (inDeck.length === 0) return undefined;
  const notes = inDeck.map(([, note]) => note);
  // Choosing the notes of a deck takes all their cards, even those in other decks.
  const cards = notes.flatMap((note) => Object.values(note.cards));
  if (kind === "the notes of a deck")
    return { items: { notes: inDeck.map(([id]) => Number(id) as NoteId) }, cards, notes };
  // Choosing cards takes just those in the deck. Their notes are returned too, since tags belong
  // to notes.
  const cardsThere = cards.filter(isThere);
  return { items: { cards: cardsThere.map(({ id }) => id as CardId) }, cards: cardsThere, notes };
}

/**
 * Shared by all walks of this module and not reset between them.
 */
let lastNumber = 0;
/** Different in each text, so that none can be taken for another. */
const nextNumber = () => {
  lastNumber += 1;
  return lastNumber;
};

/**
 * Covers names that differ only in case, names whose parents may be missing, and one with a
 * percent sign and spaces around it.
 */
const deckNames = ["A", "B", "a", "A::B", "b::A::C", " 100% "];

/** The app offers neither to change nor to delete the default deck. */
const pickOwnDeck = ({ known, pick }: Step) => {
  const names = Object.keys(known.decks).filter((name) => name !== "Default");
  return names.length === 0 ? undefined : pick(...names);
};

/** Returns `undefined` if there is no note type that can be changed. */
const pickType = ({ known, pick }: Step) => {
  const types = Object.keys(known.types).map((id) => Number(id) as NotetypeId);
  // Cloze types are left out, so the actions that use this function work on types with ordinary
  // templates.
  const offered = types.filter((id) => !known.types[id]!.isCloze);
  return offered.length === 0 ? undefined : pick(...offered);
};

/** What a learner does. Each action changes the app, and what the learner knows of it. */
const actions: Record<string, (step: Step) => Promise<unknown>> = {
  async createDeck({ known, app, pick }) {
    const parent = pick(undefined, ...Object.keys(known.decks));
    const name = pick(...deckNames);
    const perDay = pick(20, 30);
    const form = newDeck(parent);
    const config = { ...form.config, newConfig: { ...form.config.newConfig, perDay } };
    const { ok } = await app.set(saveDeck, { ...form, name, config });
    const fullName = typedDeckName(name, parent);
    // The app must refuse exactly when the full name is taken, in whatever case.
    expect(ok).toBe(!Object.keys(known.decks).some((other) => isSame(other, fullName)));
    // addParents returns the name in the spelling of the existing parents, which is the key to
    // store under.
    if (ok) known.decks[addParents(known.decks, fullName)] = perDay;
  },

  async changeDeck(step) {
    const { known, app, database, now, pick } = step;
    const deck = pickOwnDeck(step);
    if (!deck) return;
    const id = await deckIdOf(database, deck);
    const form = await loadDeckForEditing(database, { id, now });
    const name = pick(form.name, ...deckNames);
    // A deck cannot go below itself or one of its own subdecks, so these are not offered as
    // parents.
    const parentName = pick(
      form.parentDeckName,
      undefined,
      ...Object.keys(known.decks).filter((other) => !isInside(other, deck)),
    );
    const to = typedDeckName(name, parentName);
    // Undefined leaves the options as they were loaded.
    const perDay = pick(undefined, 20, 30);
    const config = perDay ? { ...form.config, newConfig: { ...form.config.newConfig, perDay } } : form.config;
    const { ok } = await app.set(saveDeck, { ...form, name, parentDeckName: parentName, config });
    // Read before renameDeck, after which the old name may be gone from known.
    const options = known.decks[deck]!;
    // Changes the model and states in one go whether the app should have agreed.
    expect(ok).toBe(renameDeck(known, deck, to));
    if (!ok || !perDay) return;
    // The parents may be spelled differently from what was typed, so the stored name is looked up
    // again.
    const stored = Object.keys(known.decks).find((other) => isSame(other, to))!;
    // Subdecks follow if they had the default or the same number as this deck before. When a deck
    // goes from 20 to 30, a subdeck with 20 goes along, while one with 10 would keep its own.
    for (const [other, others] of Object.entries(known.decks))
      if (
        isInside(other, stored) &&
        (other === stored || others === "default" || newPerDay(others) === newPerDay(options))
      )
        known.decks[other] = perDay;
  },

  async deleteDeck(step) {
    const { known, app, database, pick } = step;
    const deck = pickOwnDeck(step);
    if (!deck) return;
    const id = await deckIdOf(database, deck);
    const deleteNotes = pick(true, false);
    expect(await app.set(deleteDeck, { id, deleteNotes })).toMatchObject({ ok: true });
    // Subdecks go with their parent, and so do the links of market decks to them.
    for (const name of Object.keys(known.decks)) if (isInside(name, deck)) delete known.decks[name];
    for (const [id, name] of Object.entries(known.marketDecks))
      if (isInside(name, deck)) delete known.marketDecks[Number(id)];
    const isGone = (card: Card) => isInside(card.deck, deck);
    if (deleteNotes)
      forgetNotes(known, (note) => {
        // Taken before the cards are deleted, to tell a note that loses its last card now from one
        // that had none. The latter is in no deck and stays.
        const words = Object.keys(note.cards);
        for (const word of words) if (isGone(note.cards[word]!)) delete note.cards[word];
        return words.length > 0 && Object.keys(note.cards).length === 0;
      });
    else for (const card of cardsOf(known).filter(isGone)) card.deck = "Default";
  },

  async addNotes(step) {
    const { known, database, now, pick, write } = step;
    const type = pickType(step);
    if (!type) return;
    const deck = pick(...Object.keys(known.decks));
    const deckId = await deckIdOf(database, deck);
    const notetype = await notetypeOf(database, type);
    // One or three notes. The first field is filled in each, the others are either all filled or
    // all empty, which leaves some templates without a card.
    const notes = Array.from({ length: pick(1, 3) }, () => {
      const isFull = pick(true, false);
      const texts = Object.fromEntries(
        known.types[type]!.fields.map((name, index) => [
          name,
          isFull || index === 0 ? `text${nextNumber()}` : "",
        ]),
      );
      const note: Note = { type, texts, tags: [], cards: {} };
      // The first word of a template is the key of its card in the model.
      for (const template of askingTemplates(known.types[type]!, note))
        note.cards[firstWord(template)] = newCard(deck);
      return note;
    });
    const contents = notes.map(({ texts }) => ({ notetype, fields: Object.values(texts), tags: [] }));
    const ids = await write((transaction) => saveNewNotes(transaction, { notes: contents, deckId, now }));
    // The ids come back in the order of the notes, and the model can store them only now.
    for (const [index, id] of ids.entries()) known.notes[id] = notes[index]!;
  },

  async move(step) {
    const { known, database, now, pick, write } = step;
    const picked = pickItems(step);
    if (!picked) return;
    const deck = pick(...Object.keys(known.decks));
    const to = await deckIdOf(database, deck);
    await write((transaction) => moveItems(transaction, picked.items, { to, now }));
    // These are the objects inside known, so this line moves the cards in the model.
    for (const card of picked.cards) card.deck = deck;
  },

  async tag(step) {
    const { pick, write } = step;
    const picked = pickItems(step);
    if (!picked) return;
    const isAddMode = pick(true, false);
    const tags = [pick("hard", "easy")];
    await write((transaction) => setTags(transaction, picked.items, { tags, isAddMode }));
    // Adding keeps the earlier tags without duplicates, otherwise the new tag replaces them all.
    for (const note of picked.notes) note.tags = [...new Set([...(isAddMode ? note.tags : []), ...tags])];
  },

  async delete(step) {
    const picked = pickItems(step);
    if (!picked) return;
    await step.write((transaction) => deleteItems(transaction, picked.items));
    for (const note of picked.notes)
      for (const [word, card] of Object.entries(note.cards))
        if (picked.cards.includes(card)) delete note.cards[word];
    // Deleting cards leaves their note in place, even with no card left. The note goes only if it
    // was picked itself.
    if ("notes" in picked.items) forgetNotes(step.known, (note) => picked.notes.includes(note));
  },

  async study(step) {
    const picked = pickItems(step);
    if (!picked) return;
    for (const card of picked.cards) {
      // A number of its own for each card shows whether a later action mixes up two schedules.
      card.interval = nextNumber();
      card.isSuspended = step.pick(false, true);
      // Writes the outcome of a review straight into the row: queue -1 marks a suspended card, 2
      // one in review.
      await step.write((transaction) =>
        transaction.runStatement(
          "UPDATE cards SET type = 2, queue = ?, reps = reps + 1, ivl = ? WHERE id = ?",
          [card.isSuspended ? -1 : 2, card.interval, card.id!],
        ),
      );
    }
  },

  async unsuspend(step) {
    const picked = pickItems(step);
    if (!picked) return;
    await step.write((transaction) => unsuspendItems(transaction, picked.items, { now: step.now }));
    for (const card of picked.cards) card.isSuspended = false;
  },

  async master(step) {
    const picked = pickItems(step);
    if (!picked) return;
    await step.write((transaction) => markMastered(transaction, picked.items, { now: step.now }));
    for (const card of picked.cards) {
      // A longer interval is kept, since mastering must not shorten it.
      card.interval = Math.max(card.interval, masteredInterval);
      card.isSuspended = false;
    }
  },

  /** In the editor, to one that has all fields of the present one. */
  async changeTypeOfNote(step) {
    const { known, database, now, pick, write } = step;
    const type = pickType(step);
    const ids = Object.keys(known.notes);
    if (!type || ids.length === 0) return;
    const id = Number(pick(...ids)) as NoteId;
    const note = known.notes[id]!;
    const [before, next] = [known.types[note.type]!, known.types[type]!];
    // Each present field needs one of the same name in the new type, so that no text is lost. The
    // same type or a cloze note is passed over.
    if (before.isCloze || note.type === type || !before.fields.every((name) => next.fields.includes(name)))
      return;
    const deck = pick(...Object.keys(known.decks));
    // Puts the texts in the field order of the new type, and fills the fields that the note did
    // not have.
    note.texts = Object.fromEntries(
      next.fields.map((name) => [name, note.texts[name] ?? `text${nextNumber()}`]),
    );
    const cards: Note["cards"] = {};
    for (const [ord, template] of next.templates.entries()) {
      // Cards move by position: the card of the first old template becomes that of the first new
      // one. A card beyond the last new template is dropped.
      const card = note.cards[firstWord(before.templates[ord] ?? "")];
      if (card) cards[firstWord(template)] = card;
    }
    // Needs the new texts set above, as they decide which questions are filled. Cards that came
    // along stay in their decks, and only missing ones are made in the picked deck.
    for (const template of askingTemplates(next, note)) cards[firstWord(template)] ??= newCard(deck);
    note.type = type;
    note.cards = cards;
    const notetype = await notetypeOf(database, type);
    const deckId = await deckIdOf(database, deck);
    const fields = Object.values(note.texts);
    await write((transaction) =>
      saveEditedNote(transaction, { id, notetype, fields, tags: note.tags, deckId, movesCards: false, now }),
    );
  },

  async createType(step) {
    const { known, ownTypes, app, database, now, pick } = step;
    // Undefined stands for a type from scratch, and also results if there is no type to copy.
    const source = pick(true, false) ? undefined : pickType(step);
    const name = pick("Words", "words", "Poems");
    const empty = newNotetypeForm(now);
    const [first, second] = empty.fields.map(({ key }) => key) as [number, number];
    const form = source
      ? withCopyOf(empty, await notetypeOf(database, source), { now, language: "en" })
      : withField(withField(empty, first, { name: "Word" }), second, { name: "Meaning" });
    const outcome = await app.set(saveNotetypeForm, { form: { ...form, name } });
    // Words and words count as the same name, so the second of them must be refused.
    expect(outcome?.ok).toBe(!Object.values(known.types).some((other) => isSame(other.name, name)));
    if (!outcome?.ok) return;
    const { id, css } = outcome.value;
    ownTypes.add(id);
    if (source) {
      // A deep copy, so that later changes to one type do not reach the other. Designs are not
      // copied.
      known.types[id] = { ...structuredClone(known.types[source]!), name, looks: {} };
      return;
    }
    // The form brings its own first template. Saving at position 0 replaces it by one whose first
    // word can be recognized.
    const template = { qfmt: `ask${nextNumber()} {{Word}}`, afmt: "{{Meaning}}", bqfmt: "", bafmt: "" };
    await app.set(saveTemplate, { notetypeId: id, ord: 0, name: "Card 1", ...template });
    known.types[id] = {
      name,
      isCloze: false,
      css,
      fields: ["Word", "Meaning"],
      templates: [`${template.qfmt} ${template.afmt}`],
      looks: {},
    };
  },

  async changeType(step) {
    const { known, changedTypes, app, database, now, pick } = step;
    const id = pickType(step);
    if (!id) return;
    const type = known.types[id]!;
    let form: NotetypeForm = editNotetypeForm(await notetypeOf(database, id));
    // Follows the form step by step in the model. The old name in was links a field to its texts,
    // and is absent for a new field.
    let fields: { was?: string; name: string }[] = type.fields.map((name) => ({ was: name, name }));
    for (let count = pick(1, 2, 3); count > 0; count -= 1) {
      // The form and the list keep the same order, so one index serves both.
      const index = pick(...fields.keys());
      const { key } = form.fields[index]!;
      const change = pick("rename", "add", "move", "delete");
      if (change === "rename") {
        const name = pick("Word", "Meaning", ...learnersNames);
        form = withField(form, key, { name });
        fields = fields.with(index, { ...fields[index]!, name });
      } else if (change === "add") {
        form = withNewField(form, { now, language: "en" });
        fields = [...fields, { name: form.fields.at(-1)!.field.name }];
      } else if (change === "move") {
        // Moves the field to the end, in the form here and in the list on the next line.
        form = { ...form, fields: [...form.fields.toSpliced(index, 1), form.fields[index]!] };
        fields = [...fields.toSpliced(index, 1), fields[index]!];
      } else if (fields.length > 1) {
        form = withoutField(form, key);
        fields = fields.toSpliced(index, 1);
      }
    }
    // Renaming can produce the same name twice. The form is then given up, with neither app nor
    // model changed.
    if (firstError(formErrors(form))) return;
    // Its templates would ask for this field instead, until the deleted one returns under its author's new name.
    const hasNameOfDeleted = fields.some(
      ({ was, name }) =>
        was !== name &&
        !fields.some((field) => field.was === name) &&
        type.templates.some((template) => askedField(template) === name),
    );
    if (hasNameOfDeleted) return;
    expect(await app.set(saveNotetypeForm, { form })).toMatchObject({ ok: true });
    changedTypes.add(id);
    // New fields are left out, as no template can refer to an old name of theirs.
    const newNames = new Map(fields.flatMap(({ was, name }) => (was ? [[was, name]] : [])));
    type.fields = fields.map(({ name }) => name);
    type.templates = type.templates.map((template) => renamedTags(template, newNames));
    for (const [word, look] of Object.entries(type.looks)) type.looks[word] = renamedTags(look, newNames);
    // Texts follow their fields by the old name. New fields start empty, and the texts of deleted
    // ones are dropped.
    for (const note of Object.values(known.notes))
      if (note.type === id)
        note.texts = Object.fromEntries(
          fields.map(({ was, name }) => [name, (was && note.texts[was]) || ""]),
        );
  },

  /** Replaces the fields and templates of a note type by those of another one. The texts stay in their order. */
  async reuseType(step) {
    const { known, ownTypes, app, database, now } = step;
    const id = pickType(step);
    if (!id) return;
    // May pick the same type again, which the rules below must bear too.
    const source = pickType(step)!;
    // The clone keeps the two types from sharing arrays. The old type object is still needed below
    // for its templates, after known has got the new one.
    const [type, next] = [known.types[id]!, structuredClone(known.types[source]!)];
    const form = editNotetypeForm(await notetypeOf(database, id));
    const copy = withCopyOf(form, await notetypeOf(database, source), { now, language: "en" });
    expect(await app.set(saveNotetypeForm, { form: copy })).toMatchObject({ ok: true });
    ownTypes.add(id);
    known.types[id] = { ...next, name: type.name, looks: {} };
    for (const note of Object.values(known.notes)) {
      if (note.type !== id) continue;
      const texts = Object.values(note.texts);
      note.texts = Object.fromEntries(next.fields.map((name, index) => [name, texts[index] ?? ""]));
      // Collected by position before the cards of the note are emptied.
      const cards = next.templates.map((_, ord) => note.cards[firstWord(type.templates[ord] ?? "")]);
      const first = cards.find(Boolean);
      note.cards = {};
      for (const [ord, template] of next.templates.entries()) {
        // Only a template beyond the old number can bring a new card, and only if the note has a
        // card left and the question is not empty. With 2 old and 3 new templates, that is
        // position 2. The card goes to the deck of the first one that was carried over.
        const isNew = ord >= type.templates.length && first && note.texts[askedField(template)];
        const card = cards[ord] ?? (isNew ? newCard(first.deck) : undefined);
        if (card) note.cards[firstWord(template)] = card;
      }
    }
  },

  async deleteType(step) {
    const { known, app, database } = step;
    const id = pickType(step);
    if (!id) return;
    expect(await app.set(deleteNotetype, await notetypeOf(database, id))).toBe(true);
    delete known.types[id];
    // The type is already gone here, which forgetNotes allows for. Its notes go with it, even
    // those without cards.
    forgetNotes(known, ({ type }) => type === id);
  },

  /** Adds one, or rewrites one. Existing notes get cards for a new one. */
  async saveTemplate(step) {
    const { known, changedTypes, app, pick } = step;
    const id = pickType(step);
    if (!id) return;
    const type = known.types[id]!;
    const ord = pick(undefined, ...type.templates.keys());
    // A rewritten template keeps its first word, so its cards are still found under the same key.
    const word = ord === undefined ? `ask${nextNumber()}` : firstWord(type.templates[ord]!);
    const [qfmt, afmt] = [`${word} {{${pick(...type.fields)}}}`, `{{${pick(...type.fields)}}}`];
    const edit = { notetypeId: id, ord, name: word, qfmt, afmt, bqfmt: "", bafmt: "" };
    expect(await app.set(saveTemplate, edit)).toMatchObject({ ok: true });
    changedTypes.add(id);
    const template = `${qfmt} ${afmt}`;
    // The look would hide the change.
    if (ord !== undefined && template !== type.templates[ord]) delete type.looks[word];
    type.templates = ord === undefined ? [...type.templates, template] : type.templates.with(ord, template);
    // Rewriting neither adds nor removes cards.
    if (ord !== undefined) return;
    for (const note of Object.values(known.notes)) {
      // The new template is in the list too, but has no card yet, so this finds an older one and
      // its deck.
      const first = type.templates.map((other) => note.cards[firstWord(other)]).find(Boolean);
      if (note.type === id && first && note.texts[askedField(template)])
        note.cards[word] = newCard(first.deck);
    }
  },

  /** Gives a template a design of the AI. */
  async beautify(step) {
    const { known, app, database, pick } = step;
    const id = pickType(step);
    if (!id) return;
    const type = known.types[id]!;
    const ord = pick(...type.templates.keys());
    const notetype = await notetypeOf(database, id);
    const qfmt = `look${nextNumber()} {{${pick(...type.fields)}}}`;
    const look = { notetype, template: notetype.tmpls[ord]!, qfmt, afmt: "", css: "" };
    expect(await app.set(applyLook, look)).toMatchObject({ ok: true });
    // The template itself stays unchanged in the model, as the design is held apart from it.
    type.looks[firstWord(type.templates[ord]!)] = qfmt;
  },

  async deleteTemplate(step) {
    const { known, changedTypes, app, database, pick } = step;
    const id = pickType(step);
    if (!id) return;
    const type = known.types[id]!;
    const ord = pick(...type.templates.keys());
    const notetype = await notetypeOf(database, id);
    const isDeleted = await app.set(deleteTemplate, { notetype, template: notetype.tmpls[ord]! });
    // The last template of a type cannot be deleted.
    expect(isDeleted).toBe(type.templates.length > 1);
    if (!isDeleted) return;
    changedTypes.add(id);
    // Read before the template is taken out, since the design and the cards are found by this
    // word.
    const word = firstWord(type.templates[ord]!);
    type.templates = type.templates.toSpliced(ord, 1);
    delete type.looks[word];
    // A note that loses its last card this way stays in the collection.
    for (const note of Object.values(known.notes)) if (note.type === id) delete note.cards[word];
  },

  async write(step) {
    const { known, database, now, pick, write } = step;
    const ids = Object.keys(known.notes);
    if (ids.length === 0) return;
    const id = Number(pick(...ids)) as NoteId;
    const note = known.notes[id]!;
    const type = known.types[note.type]!;
    if (type.isCloze) return;
    // The templates that asked something before the change. One whose card the learner has deleted
    // is among them and gets no new card. A note with no cards at all counts as if nothing had
    // asked.
    const before = Object.keys(note.cards).length > 0 ? askingTemplates(type, note) : [];
    // The author of this deck renames fields, which are recognized by their texts.
    const isFree = (name: string) => !note.guid?.startsWith("Poems") || /^(text|$)/.test(note.texts[name]!);
    const free = type.fields.filter(isFree);
    if (free.length === 0) return;
    note.texts[pick(...free)] = `text${nextNumber()}`;
    const deck = pick(...Object.keys(known.decks));
    // Runs after the text has changed, to find the questions that it has filled.
    for (const template of askingTemplates(type, note))
      if (!before.includes(template)) note.cards[firstWord(template)] ??= newCard(deck);
    const notetype = await notetypeOf(database, note.type);
    const deckId = await deckIdOf(database, deck);
    const fields = Object.values(note.texts);
    await write((transaction) =>
      saveEditedNote(transaction, { id, notetype, fields, tags: note.tags, deckId, movesCards: false, now }),
    );
  },

  /** The app does this when it starts. */
  async deleteUnusedPictures({ known, database }) {
    // Each picture forms a pack of its own, so it can be found unused without regard to the
    // others.
    const packs = Object.keys(known.pictures).map((name) => [name]);
    const unused = await collectUnusedMedia(database, packs, new AbortController().signal);
    for (const [name] of unused) delete known.pictures[name!];
    const texts = JSON.stringify(Object.values(known.notes).map((note) => note.texts));
    for (const name of Object.keys(known.pictures)) expect(texts, "Only used pictures stay").toContain(name);
  },

  /** The author of a deck publishes its next version. */
  async publish({ published, now, pick }) {
    // Changes the list in place, because it is shared by all steps of the walk. The database sees
    // nothing of it until an import.
    if (published.length === 0) published.push(...firstVersions(pick));
    const name = pick(...published.map((deck) => deck.name));
    const index = published.findIndex((deck) => deck.name === name);
    // An author may publish several times between two imports, so an update can skip versions.
    published[index] = nextVersion(published[index]!, inSeconds(now), pick);
  },

  async import({ known, published, changedTypes, ownTypes, database, now, pick }) {
    if (published.length === 0) published.push(...firstVersions(pick));
    const name = pick(...published.map((one) => one.name));
    const deck = published.find((one) => one.name === name)!;
    const policy = pick<MergePolicy>("ifNewer", "always", "never", "keepBoth");
    const choice = { policy, marketDeckId: pick(undefined, 7 as MarketDeckId) };
    const before = structuredClone(known);
    const file = await packDeck(deck);
    await importFile(database, file, choice);
    const after = await readCollection(database, now);
    // Finds notes that the import has given a type unknown before. That type inherits the marks of
    // the old one, so that expectGoodUpdate still treats it as changed or created by the learner.
    for (const [id, { type }] of Object.entries(before.notes)) {
      const newType = after.notes[Number(id) as NoteId]?.type ?? type;
      if (newType in before.types) continue;
      // The deck has got a copy of its own.
      for (const types of [changedTypes, ownTypes]) if (types.has(type)) types.add(newType);
    }
    expectGoodUpdate({ before, after, deck, policy, changedTypes, ownTypes });
    // Copies the result into the same object, which Action.run compares with the database
    // afterwards.
    Object.assign(known, after);
    if (policy === "keepBoth") return;
    // With the other policies, importing the same file again must have no effect.
    await importFile(database, file, choice);
    expect(await readCollection(database, now), "A second import changes nothing").toEqual(after);
  },
};

/**
 * The database jobs and the app use the same clock, so moving it reaches both.
 */
interface App {
  readonly database: AppDatabase;
  readonly app: Container;
  readonly clock: ReturnType<typeof fixedClock>;
}

/**
 * One step of a walk in the form that fast-check runs: the name of an action, and the numbers that
 * decide its picks.
 */
class Action implements fc.AsyncCommand<Walker, App> {
  constructor(
    private readonly name: string,
    private readonly numbers: readonly number[],
  ) {}

  /**
   * Any action may come at any time, since those that find nothing to work on return early.
   */
  check = () => true;
  toString = () => this.name;

  async run(walker: Walker, { database, app, clock }: App) {
    const { known, story } = walker;
    // A copy, since pick uses the numbers up and the same command may run again.
    const numbers = [...this.numbers];
    const chosen: unknown[] = [];
    const pick: Pick = (...items) => {
      // The remainder turns a number into a position: 7 among 3 items gives item 1. When the
      // numbers run out, the first item is taken.
      const item = items[(numbers.shift() ?? 0) % items.length]!;
      chosen.push(item);
      return item;
    };
    // One minute per action gives each published version a later time, and each new note of an
    // author the next number.
    clock.set(clock.now() + 60_000);
    const now = clock.now();
    try {
      await actions[this.name]!({
        ...walker,
        app,
        database,
        now,
        pick,
        write: (change) => database.runInDatabaseTransaction(change),
      });
      const seen = await readCollection(database, now);
      for (const [id, note] of Object.entries(known.notes)) {
        const seenNote = seen.notes[Number(id) as NoteId];
        // The database assigns guids and card ids, so the model learns them here. An id that is
        // already known is not replaced, and a later change of it therefore fails the comparison.
        note.guid ??= seenNote?.guid;
        for (const [word, card] of Object.entries(note.cards)) card.id ??= seenNote?.cards[word]?.id;
      }
      expect(seen).toEqual(known);
    } catch (error) {
      // The message gets the whole story, ending with the failed action and the picks it had made
      // so far.
      (error as Error).message +=
        `\nAfter ${[...story, `${this.name} ${JSON.stringify(chosen)}`].join("\n")}`;
      throw error;
    }
    story.push(`${this.name} ${JSON.stringify(chosen)}`);
  }
}

// Otherwise, each toast without a screen is logged.
AppToast.subscribe(() => {});

/** Begins with two decks, and notes of a type with two templates. */
async function start(): Promise<{ model: Walker; real: App }> {
  // A fixed start makes the times of a walk the same in each run.
  const clock = fixedClock("2026-03-09T10:00:00");
  const database = await openTestCollection({
    ...deckDueJobs,
    ...notetypeJobs,
    ...importJobs({
      media: memoryMediaStore(),
      openDatabase: openInMemory,
      freeSpace: async () => Number.POSITIVE_INFINITY,
      now: clock.now,
    }),
  });
  // Reading the built-in note types would take a third of the time.
  await database.runInDatabaseTransaction(async (transaction) => {
    for (const table of ["notetypes", "fields", "templates"])
      await transaction.runStatement(`DELETE FROM ${table}`);
  });
  // The navigator answers yes to each question, so deletions that ask for confirmation go ahead.
  const app = createContainer([
    appDatabaseProvider.provide(database),
    clockProvider.provide(clock),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    navigatorProvider.provide({ confirm: async () => true, ask: async () => true } as unknown as Navigator),
  ]);
  // Matches a collection that has nothing but its default deck.
  const model: Walker = {
    known: { decks: { Default: "default" }, marketDecks: {}, pictures: {}, types: {}, notes: {} },
    published: [],
    changedTypes: new Set(),
    ownTypes: new Set(),
    story: [],
  };
  const real = { database, app, clock };
  // Without numbers each pick takes its first item. This creates deck A with 20 new cards a day,
  // and the next line type Words with the fields Word and Meaning.
  await new Action("createDeck", []).run(model, real);
  await new Action("createType", []).run(model, real);
  // Picks the only type, adds a template, and asks for field 1, Meaning. The answer has no number
  // left and shows field 0, Word.
  await new Action("saveTemplate", [0, 0, 1]).run(model, real);
  // Picks deck 1, which is A, and three notes. All are full, so each gets a card from both
  // templates.
  await new Action("addNotes", [0, 1, 1]).run(model, real);
  return { model, real };
}

function walk(names: readonly string[], options: { runs: number; maxSteps: number }) {
  // The numbers go from 0 to 59, and 60 values divide evenly among 2, 3, 4, 5 or 6 items. Twelve
  // are enough for changeType, which uses up to 11: the type, the count, and three picks for each
  // of three changes.
  const commands = names.map((name) =>
    fc
      .noShrink(fc.array(fc.nat(59), { minLength: 12, maxLength: 12 }))
      .map((numbers) => new Action(name, numbers)),
  );
  return takeWalks(commands, start, options);
}

it("keeps decks, note types and notes as their learner has organised them", () =>
  walk(Object.keys(actions), { runs: 40, maxSteps: 30 }));

it("updates decks as their learner expects it", () => {
  // Named three times each, publish and import make up 6 of the 14 commands, so that walks contain
  // updates as well as changes by the learner.
  const imports = ["publish", "publish", "publish", "import", "import", "import"];
  const changes = [
    "changeType",
    "saveTemplate",
    "deleteTemplate",
    "write",
    "tag",
    "study",
    "move",
    "changeDeck",
  ];
  return walk([...imports, ...changes], { runs: 60, maxSteps: 20 });
});
