/*
 * Plays the authors of shared decks for a test, and checks what an update does to a learner's
 * collection. A deck starts in firstVersions, changes in nextVersion, becomes a package in
 * packDeck and enters the database through importFile. expectGoodUpdate then compares the
 * collection as read before and after the import. Guids, texts and templates follow fixed
 * patterns, such as the time in brackets at the end of an author's text. The checks read these
 * patterns back, so a pattern and its check must change together.
 */
import { expect } from "vitest";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import type { NotetypeId } from "../../core/db/ids";
import { buildPackage } from "../../features/import/read/buildPackage";
import {
  analysePackage,
  type ImportChoice,
  importPackage,
  type MergePolicy,
} from "../../features/import/read/packageImport";
import { askedField, type Collection, firstWord, type Note } from "./readCollection";

/** For tests: a deck whose author publishes new versions. */
export interface PublishedDeck {
  readonly name: string;
  /**
   * Also the base of the note ids: note 2 of deck 1501 gets the id 1501002.
   */
  readonly id: number;
  readonly typeId: number;
  /** In epoch seconds. */
  readonly mod: number;
  readonly isCloze: boolean;
  readonly css: string;
  /** A field keeps its key if its author renames it. */
  readonly fields: readonly { readonly key: string; readonly name: string }[];
  /** A template keeps its word if its author rewrites it. */
  readonly templates: readonly { readonly word: string; readonly wording: string }[];
  /** When each note was written, by its number. */
  readonly notes: Readonly<Record<number, number>>;
  /**
   * What its author does with templates: after several of these changes, nobody could tell which template is which.
   */
  readonly habit: "rewrites templates" | "adds templates" | "deletes templates";
}

type Pick = <Item>(...items: readonly Item[]) => Item;

export function firstVersions(pick: Pick): PublishedDeck[] {
  // If true, the second deck uses note type 700 of the first one too, so an import of one meets
  // the type of the other. If false, the types are 700, 701 and 702.
  const hasSameType = pick(true, false);
  return ["Poems", "Code", "Gaps"].map((name, index) => ({
    name,
    id: 1501 + index,
    typeId: hasSameType && index === 1 ? 700 : 700 + index,
    mod: 100,
    isCloze: name === "Gaps",
    css: "red",
    fields: [
      { key: "word", name: "Word" },
      { key: "meaning", name: "Meaning" },
    ],
    templates: (name === "Gaps" ? ["card1"] : ["card1", "card2"]).map((word) => ({ word, wording: "asks" })),
    notes: { 1: 100, 2: 100 },
    habit:
      name === "Gaps"
        ? "rewrites templates"
        : pick("rewrites templates", "adds templates", "deletes templates"),
  }));
}

/** The next version. Its author changes one thing. */
export function nextVersion(last: PublishedDeck, mod: number, pick: Pick): PublishedDeck {
  const { fields, templates, notes, habit } = last;
  // The version gets the new time even if the chosen change turns out to be impossible, as for the
  // last note or the last template.
  const next = { ...last, mod };
  // Without ids, a renamed field is recognized by its texts.
  const others = last.name === "Poems" ? ["name of a field"] : ["deleted note", "rewritten note"];
  const change = pick("style", "templates", "new field", "new note", ...others);
  if (change === "style") return { ...next, css: `colour${mod}` };
  if (change === "new field")
    return { ...next, fields: [...fields, { key: `field${mod}`, name: `Field ${mod}` }] };
  if (change === "name of a field") {
    const index = pick(...fields.keys());
    return { ...next, fields: fields.with(index, { ...fields[index]!, name: `Name ${mod}` }) };
  }
  // Drawn before the kind of change is looked at, so it uses up a pick for a new note and for
  // templates as well.
  const number = Number(pick(...Object.keys(notes)));
  // The minute gives the number: a mod of 7320 is minute 122 and adds note 122. The remainder
  // keeps it below 1000, so that id * 1000 + number cannot run into the ids of the next deck.
  if (change === "new note") return { ...next, notes: { ...notes, [Math.floor(mod / 60) % 1000]: mod } };
  if (change === "rewritten note") return { ...next, notes: { ...notes, [number]: mod } };
  if (change === "deleted note") {
    const { [number]: _, ...rest } = notes;
    // One note has to remain, since the next version picks among the numbers that are left.
    return Object.keys(rest).length > 0 ? { ...next, notes: rest } : next;
  }
  const index = pick(...templates.keys());
  if (habit === "rewrites templates")
    return { ...next, templates: templates.with(index, { ...templates[index]!, wording: `asks${mod}` }) };
  // The new template goes in front of the picked one and moves the later ones back: with index 1,
  // card1 and card2 become card1, card160 and card2 at a mod of 160. Position alone thus does not
  // identify a template.
  if (habit === "adds templates")
    return { ...next, templates: templates.toSpliced(index, 0, { word: `card${mod}`, wording: "asks" }) };
  return templates.length > 1 ? { ...next, templates: templates.toSpliced(index, 1) } : next;
}

/**
 * The same pattern is matched in isOfDeck, and names the picture of the note. Note 1 of Poems has
 * the guid Poems1.
 */
const guidOf = ({ name }: PublishedDeck, number: number | string) => `${name}${number}`;
/**
 * Built from the key of the field and not from its name, so a renamed field keeps its texts.
 */
const textOf = (key: string, guid: string) => `${key} of ${guid} <img src="${guid}.png">`;

/** The text of a template, without the answer. */
const questionOf = (
  { fields, isCloze }: PublishedDeck,
  { word, wording }: PublishedDeck["templates"][number],
) => `${word} ${wording} {{${isCloze ? "cloze:" : ""}${fields[0]!.name}}}`;

/**
 * Turns a version into a package with two decks, where odd notes go to the main one and even notes
 * to its subdeck More. The second id is 10 higher, which keeps it clear of the ids 1501 to 1503.
 * The question asks for the first field, as in "card1 asks {{Word}}", and the answer shows the
 * second.
 */
export function packDeck(deck: PublishedDeck): Promise<File> {
  const { id, typeId, mod, isCloze, css, fields, templates, notes } = deck;
  return buildPackage({
    decks: { [id]: deck.name, [id + 10]: `${deck.name}::More` },
    notetypes: [
      {
        id: typeId,
        name: "Cards",
        type: Number(isCloze),
        mod,
        css,
        fields: fields.map(({ name }) => name),
        templates: templates.map((template) => [questionOf(deck, template), `{{${fields[1]!.name}}}`]),
      },
    ],
    media: Object.fromEntries(Object.keys(notes).map((number) => [`${guidOf(deck, number)}.png`, number])),
    notes: Object.entries(notes).map(([number, written]) => ({
      id: id * 1000 + Number(number),
      guid: guidOf(deck, number),
      mid: typeId,
      mod: written,
      fields: fields.map(({ key }, index) => {
        // Two blanks give a cloze note its cards 0 and 1, although the type has a single template.
        const blanks = isCloze && index === 0 ? "{{c1::one}} {{c2::two}} " : "";
        return `${blanks}${textOf(key, guidOf(deck, number))} (${written})`;
      }),
      cards: (isCloze ? [0, 1] : [...templates.keys()]).map((ord) => ({
        did: Number(number) % 2 ? id : id + 10,
        ord,
      })),
    })),
  });
}

export async function importFile(database: AppDatabase, file: File, choice: ImportChoice) {
  // The import job finds the analysed file by this id, so the analysis has to finish first.
  const { packageId } = await database.runJob(analysePackage, { file });
  await database.runJob(importPackage, { packageId, ...choice });
}

/** No author gives these names to fields. */
export const learnersNames = ["Hint", "Sound"];
/**
 * The learner's texts in the walk look like text12, while an author's begin with the key of a
 * field, such as "word of Poems1".
 */
const isOwnText = (text: string) => text.startsWith("text");
/**
 * Turns "word of Poems1 (100)" back into "word of Poems1", so that two versions of a text can be
 * compared. A missing field counts as empty.
 */
const withoutTime = (text = "") => text.replace(/ \(\d+\)$/, "");
/**
 * Turns "card1 asks {{Word}}" into "card1 asks {{}}", which stays equal when a field is renamed.
 */
const withoutNames = (template: string) => template.replace(/\{\{.*?\}\}/g, "{{}}");

interface Update {
  readonly before: Collection;
  readonly after: Collection;
  readonly deck: PublishedDeck;
  readonly policy: MergePolicy;
  /** The note types that the learner has changed. */
  readonly changedTypes: ReadonlySet<NotetypeId>;
  /** The note types that the learner has created. */
  readonly ownTypes: ReadonlySet<NotetypeId>;
}

/** Checks what a learner expects of the update of a deck. */
export function expectGoodUpdate({ before, after, deck, policy, changedTypes, ownTypes }: Update) {
  const isOfDeck = ({ guid }: Note) => new RegExp(`^${deck.name}\\d+$`).test(guid!);
  const decksOf = ({ notes }: Collection) =>
    Object.values(notes)
      .filter(isOfDeck)
      .flatMap(({ cards }) => Object.values(cards).map((card) => card.deck));
  // Includes the decks from before and after, since the learner may have moved cards of this deck
  // elsewhere.
  const updatedDecks = new Set([...decksOf(before), ...decksOf(after)]);

  // Matches a part only, so the import may add decks.
  expect(after.decks, "Decks stay, with their options").toMatchObject(before.decks);
  for (const [key, note] of Object.entries(before.notes)) {
    const id = Number(key) as keyof Collection["notes"];
    const [type, noteAfter] = [before.types[note.type]!, after.notes[id]!];
    const cards = Object.entries(note.cards);
    // A note without cards is in no deck and does not count as part of another one.
    const isOther = cards.length > 0 && !cards.some(([, card]) => updatedDecks.has(card.deck));
    if (isOther && !isOfDeck(note)) {
      expect(noteAfter, "Other decks stay as they are").toEqual(note);
      expect(after.types[note.type], "Other decks keep their note types").toEqual(type);
      continue;
    }
    expect(noteAfter, "Notes stay").toBeDefined();
    const typeAfter = after.types[noteAfter.type]!;
    const texts = Object.values(noteAfter.texts);
    // False for a note of another origin, and undefined if the author has since deleted the note.
    // Otherwise the time of writing: Poems12 looks up note 12.
    const written = isOfDeck(note) && deck.notes[Number(note.guid!.slice(deck.name.length))];
    // A note that the learner has given a type of their own stays as it is.
    if (policy === "always" && written && !ownTypes.has(noteAfter.type))
      for (const text of texts.filter((one) => / \(\d+\)$/.test(one)))
        expect(text, "The author's texts arrive").toContain(`(${written})`);
    if ((policy === "never" || policy === "keepBoth") && cards.length > 0)
      expect(texts, "Texts stay if the learner wants it").toEqual(
        expect.arrayContaining(Object.values(note.texts)),
      );
    // New cards may join, but each earlier one keeps its deck, interval and suspension.
    expect(noteAfter.cards, "Cards stay with their schedules and templates").toMatchObject(note.cards);
    for (const [word] of cards) {
      // Pairs the templates by their first word, since their positions may have changed. A cloze
      // type has one template for all its cards.
      const [question, questionAfter] = [type, typeAfter].map(
        ({ isCloze, templates }) => templates.find((one) => isCloze || firstWord(one) === word)!,
      ) as [string, string];
      const asked = withoutTime(note.texts[askedField(question)]);
      const askedAfter = withoutTime(noteAfter.texts[askedField(questionAfter)]);
      // The learner has deleted its field, which returns under a new name if its author has renamed it.
      if (!asked) continue;
      // With equal wording, the card must still ask for the same content, whatever its field is
      // called now. With new wording, the question must be one of the author's. The replacement
      // cuts off the answer: "card1 asks160 {{}} {{}}" becomes "card1 asks160 {{}}".
      if (withoutNames(question) === withoutNames(questionAfter))
        expect(askedAfter, `The card "${word}" of ${note.guid} asks for the same`).toBe(asked);
      else
        expect(
          deck.templates.map((template) => withoutNames(questionOf(deck, template))),
          `Only the author has rewritten "${word}"`,
        ).toContain(withoutNames(questionAfter).replace(/ \{\{\}\}$/, ""));
    }
    for (const [name, text] of Object.entries(note.texts).filter(([, text]) => isOwnText(text))) {
      // Undefined if the text is gone, which fails the check below. The text may move to a field
      // with one of the author's names, since that can be the old field renamed.
      const place = Object.entries(noteAfter.texts).find(([, other]) => other === text)?.[0];
      const places = [name, ...deck.fields.map((field) => field.name)];
      expect(places, `What the learner has typed into "${name}" stays there`).toContain(place);
    }
    expect(noteAfter.tags, "Tags stay").toEqual(expect.arrayContaining(note.tags));
    for (const [word, look] of Object.entries(type.looks))
      expect(withoutNames(typeAfter.looks[word] ?? ""), "Designs stay").toBe(withoutNames(look));
    const ownNames = type.fields.filter((name) => learnersNames.includes(name));
    expect(typeAfter.fields, "The learner's names of fields stay").toEqual(expect.arrayContaining(ownNames));
    // A note whose cards were all deleted is added like a new one, with the type of its author.
    if (cards.length === 0) continue;
    // Templates made by the learner begin with ask and a number, the author's with card.
    const ownWords = type.templates.map(firstWord).filter((word) => word.startsWith("ask"));
    expect(typeAfter.templates.map(firstWord), "The learner's templates stay").toEqual(
      expect.arrayContaining(ownWords),
    );
  }

  const guids = Object.keys(deck.notes).map((number) => guidOf(deck, number));
  for (const { type, guid } of Object.values(after.notes)) {
    // Notes that the author has dropped from this version are passed over, and so are those with a
    // type of the learner's own.
    if (!guids.includes(guid!) || ownTypes.has(type)) continue;
    const { css, fields, templates } = after.types[type]!;
    expect(css, `The author's style arrives at ${guid}`).toBe(deck.css);
    if (!changedTypes.has(type))
      expect(fields, `The author's fields arrive at ${guid}`).toEqual(
        expect.arrayContaining(deck.fields.map((field) => field.name)),
      );
    // Cuts after the first field: "card1 asks {{Word}} {{Meaning}}" gives "card1 asks {{Word}}".
    const questions = templates.map((template) => template.slice(0, template.indexOf("}}") + 2));
    for (const template of deck.templates) {
      const question = questions.find((one) => firstWord(one) === template.word);
      // If the learner has renamed the field and deleted it later, the template counts as changed by them.
      if (question && !fields.includes(askedField(question))) continue;
      // An unchanged type must have each question exactly. In a changed type a template may be
      // missing, and one rewritten by the learner is left out: the walk writes those as "card1
      // {{Word}}", with no wording between the word and the field.
      if (!changedTypes.has(type))
        expect(question, `The author's templates arrive at ${guid}`).toBe(questionOf(deck, template));
      else if (question && withoutNames(question) !== `${template.word} {{}}`)
        expect(withoutNames(question), `The author's wording arrives at ${guid}`).toBe(
          withoutNames(questionOf(deck, template)),
        );
    }
  }
}
