/*
 * Reads a collection from the database into plain objects keyed by names and ids, and checks it on
 * the way, so that a broken collection fails the test instead of being returned. The rows are
 * fetched first, side by side. From them decks, types, designs and notes are filled in, and the
 * designs need their types to be there already. readNote turns a row into a note and leaves its
 * cards to readCard. Last, the cards are counted by deck and compared with what readDeckDue
 * reports.
 */
import { assert, expect } from "vitest";
import { fieldSeparator } from "../../core/db/AnkiNote";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import {
  type CardId,
  type DeckId,
  defaultDeckConfigId,
  type NoteId,
  type NotetypeId,
} from "../../core/db/ids";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { splitTags } from "../../core/db/tags";
import { deckAndAbove, parentDeckName } from "../../core/text/deckNames";
import { readDeckDue } from "../../features/schedule/deckDue";
import { noLimit } from "../../features/schedule/StudyLimits";

export interface Card {
  /** `undefined` until the app has created it. */
  id?: CardId;
  deck: string;
  /** In days. */
  interval: number;
  isSuspended: boolean;
}

export interface Note {
  /** `undefined` until the app has created it. */
  guid?: string;
  /**
   * May have no entry in the collection's types, which leave out the built-in ones.
   */
  type: NotetypeId;
  /** By the names of the fields, in their order. */
  texts: Record<string, string>;
  tags: string[];
  /** By the first word of their templates, or by the number of their blanks. */
  cards: Record<string, Card>;
}

export interface Notetype {
  name: string;
  isCloze: boolean;
  css: string;
  fields: string[];
  /** Question and answer. Each begins with a word that no other template of its type has, and asks for one field. */
  templates: string[];
  /** The designs that the AI has made for templates, by their first words. */
  looks: Record<string, string>;
}

/** For tests: the collection as its learner knows it. Built-in note types are left out. */
export interface Collection {
  /** New cards per day, by full name. */
  decks: Record<string, number | "default">;
  /** The decks that are copies of market decks, by the market's ids. */
  marketDecks: Record<number, string>;
  /** The size of each file. */
  pictures: Record<string, number>;
  types: Record<NotetypeId, Notetype>;
  notes: Record<NoteId, Note>;
}

/**
 * "Say {{Word}}" gives "Say". Only a space ends the word.
 */
export const firstWord = (template: string) => template.split(" ")[0]!;
/**
 * Takes the first placeholder only and drops a cloze prefix: "Say {{cloze:Text}} {{Hint}}" gives
 * "Text". A template without a placeholder throws.
 */
export const askedField = (template: string) => /\{\{(?:cloze:)?(.*?)\}\}/.exec(template)![1]!;
export const cardsOf = ({ notes }: Collection) =>
  Object.values(notes).flatMap(({ cards }) => Object.values(cards));

interface NoteRow {
  id: NoteId;
  guid: string;
  mid: NotetypeId;
  flds: string;
  tags: string;
  /**
   * JSON text of an array of CardRow, built by the subquery; "[]" for a note without cards.
   */
  cards: string;
}

interface CardRow {
  id: CardId;
  did: DeckId;
  ord: number;
  type: number;
  queue: number;
  ivl: number;
}

/** Reads the collection. Fails if a part of it belongs to nothing, or if a deck's count of cards is wrong. */
export async function readCollection(database: AppDatabase, now: number): Promise<Collection> {
  // The names stand in the order of the queries below, so a query added or moved must be matched
  // here.
  const [decks, marketDecks, pictures, notetypes, looks, notes, lostCards, due] = await Promise.all([
    DeckRepository.getAllDecks(database),
    database.runSelect<{ market_deck_id: number; name: string }>(
      "SELECT market_deck_id, name FROM deck_market_link JOIN decks ON id = deck_id",
    ),
    database.runSelect<{ fname: string; size: number }>("SELECT fname, size FROM media"),
    AnkiNotetypeRepository.getAllNotetypes(database),
    database.runSelect<{ ntid: NotetypeId; ord: number; qfmt: string }>(
      "SELECT ntid, ord, qfmt FROM template_beautify_configs",
    ),
    database.runSelect<NoteRow>(
      `SELECT *, (SELECT json_group_array(json_object('id', id, 'did', did, 'ord', ord, 'type', type, 'queue', queue,
         'ivl', ivl)) FROM cards WHERE nid = notes.id) AS cards FROM notes`,
    ),
    database.runSelect("SELECT * FROM cards WHERE nid NOT IN (SELECT id FROM notes)"),
    readDeckDue(database, {
      limits: { globalNewLimit: noLimit, globalReviewLimit: noLimit, deckLimits: new Map() },
      now,
    }),
  ]);
  // Compared with an empty list so that a failure prints the lost rows themselves.
  expect(lostCards).toEqual([]);
  const deckNames = new Map(decks.map(({ id, name }) => [id, name]));

  function readCard(
    { id, did, ord, type, queue, ivl }: CardRow,
    { type: kind, tmpls }: AnkiNotetype,
  ): [string, Card] {
    // A cloze type (1) makes its cards from one template, so there ord counts blanks from 0: ord 2
    // becomes "c3". In other types ord picks the template.
    const template = kind === 1 ? tmpls[0] : tmpls.find((one) => one.ord === ord);
    const deck = deckNames.get(did);
    assert(template, "Each card has a template");
    assert(deck, "Each card has a deck");
    // Suspending overwrites the queue with -1 and leaves the type, so only then may the two
    // differ.
    assert(queue === -1 || queue === type, "Each card is in the queue of its type");
    return [
      kind === 1 ? `c${ord + 1}` : firstWord(template.qfmt),
      { id, deck, interval: ivl, isSuspended: queue === -1 },
    ];
  }

  function readNote({ guid, mid, flds, tags, cards }: NoteRow): Note {
    const notetype = notetypes.find(({ id }) => id === mid);
    assert(notetype, "Each note has a type");
    const texts = flds.split(fieldSeparator);
    // Empty fields still count: three fields need two separators, even if no text stands between
    // them.
    assert(
      texts.length === notetype.flds.length,
      `Each field of ${guid} has a text: ${notetype.flds.map(({ name }) => name)}, ${texts}`,
    );
    // The lazy match ends at the next quote, so two pictures in one field give two names. They
    // must equal the stored file names exactly.
    for (const [, name] of flds.matchAll(/src="(.*?)"/g))
      assert(
        pictures.some(({ fname }) => fname === name),
        `${guid} has its picture ${name}`,
      );
    const cardRows: CardRow[] = JSON.parse(cards);
    const cardsByWord = Object.fromEntries(cardRows.map((card) => readCard(card, notetype)));
    // Cards with the same key overwrite one another in the object, so two rows with ord 0 would
    // leave one key and fail here.
    assert(Object.keys(cardsByWord).length === cardRows.length, "No template has two cards of a note");
    return {
      guid,
      type: mid,
      texts: Object.fromEntries(notetype.flds.map(({ name }, index) => [name, texts[index]!])),
      tags: splitTags(tags),
      cards: cardsByWord,
    };
  }

  const collection: Collection = {
    decks: {},
    marketDecks: Object.fromEntries(marketDecks.map(({ market_deck_id: id, name }) => [id, name])),
    pictures: Object.fromEntries(pictures.map(({ fname, size }) => [fname, size])),
    types: {},
    notes: {},
  };
  for (const { name, conf } of decks) {
    const options =
      conf === defaultDeckConfigId ? undefined : await DeckRepository.readDeckConfig(database, conf);
    // A limit of 0 stays 0, as only a missing value falls back to "default".
    collection.decks[name] = options?.newConfig.perDay ?? "default";
  }
  for (const { id, name, type, css, flds, tmpls, preventDeletion } of notetypes)
    if (!preventDeletion)
      collection.types[id] = {
        name,
        isCloze: type === 1,
        css,
        fields: flds.map((field) => field.name),
        templates: tmpls.map(({ qfmt, afmt }) => `${qfmt} ${afmt}`),
        looks: {},
      };
  for (const { ntid, ord, qfmt } of looks) {
    const template = notetypes.find(({ id }) => id === ntid)?.tmpls.find((one) => one.ord === ord);
    assert(template, "Each design has a template");
    // The key comes from the type's own template, not from the design, so that looks and templates
    // can be matched by first word.
    collection.types[ntid]!.looks[firstWord(template.qfmt)] = qfmt;
  }
  for (const note of notes) collection.notes[note.id] = readNote(note);

  const names = Object.keys(collection.decks);
  // Catches names that differ only in case, as well as exact duplicates, which have already merged
  // into one key: "Verbs" and "verbs" give one name for two decks.
  assert(
    new Set(names.map((name) => name.toLowerCase())).size === decks.length,
    "Each deck has its own name",
  );
  const cards = cardsOf(collection);
  const counts = names.map((name) => {
    // A deck without a parent is looked up by its own name, which passes.
    assert(names.includes(parentDeckName(name) ?? name), "Each deck has its parent");
    // A card counts for its own deck and for the decks above it, so the counts of parents include
    // those of their children.
    const inside = cards.filter((card) => deckAndAbove(card.deck).includes(name));
    return [name, inside.length, inside.filter((card) => card.isSuspended).length];
  });
  // Uses the order of names, as counts does. A deck that due lacks gives undefined and fails, even
  // if it has no cards.
  const shownCounts = names.map((name) => [name, due.get(name)?.total, due.get(name)?.suspended]);
  expect(shownCounts, "Decks show the number of their cards").toEqual(counts);
  return collection;
}
