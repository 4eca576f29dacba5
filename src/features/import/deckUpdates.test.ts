/*
 * Plays out random histories of two authors' decks in one collection and checks after each import
 * what the learner would see. Both decks are written in advance as four versions each; then every
 * step imports one version, runs the checks and lets the learner do one thing, which the next
 * import has to respect. The expectations come from a small model kept beside the database: the
 * newest version imported of each deck, and what the learner has restyled, rewritten or deleted.
 * Keys of templates and fields are part of the card texts, so a template can be followed after it
 * was moved and a field after it was renamed.
 */
import { expect, it } from "vitest";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import type { NotetypeId } from "../../core/db/ids";
import {
  type AnkiNotetype,
  type AnkiTemplate,
  newPartId,
  noteField,
} from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { memoryMediaStore } from "../../platform/MediaStore";
import { importJobs } from "./importJobs";
import { buildPackage } from "./read/buildPackage";
import { openInMemory } from "./read/packageDatabase";
import { analysePackage, importPackage, type MergePolicy } from "./read/packageImport";

/** A version of an author's deck. A field keeps its key if it is renamed, and a template if it is rewritten. */
interface Version {
  readonly deck: "Poems" | "Code";
  readonly typeId: number;
  readonly mod: number;
  readonly css: string;
  readonly fields: readonly { readonly key: string; readonly name: string }[];
  readonly templates: readonly { readonly key: string; readonly wording: string }[];
  /**
   * Each ends in a single digit, from which importVersion makes the note's id.
   */
  readonly guids: readonly string[];
}

/**
 * Each state is the last one times 48271, modulo 2147483647: a state of 1 leads to 48271, then to
 * 182605794. The products stay below 2^53 and are exact. A seed of 0 would give nothing but zeros.
 * All draws share the state, so one draw more or less changes everything that follows in a seed.
 */
function randomNumbers(seed: number) {
  let state = seed;
  const below = (count: number) => {
    state = (state * 48271) % 2147483647;
    return state % count;
  };
  // The first numbers of similar seeds are similar.
  for (let count = 0; count < 9; count += 1) below(1);
  return { below, pick: <Item>(...items: readonly Item[]) => items[below(items.length)]! };
}
type Random = ReturnType<typeof randomNumbers>;

/**
 * Each change gets the last version with its mod already raised, and returns only the properties
 * to replace. New keys contain the mod, which keeps them distinct within a deck.
 */
const authorsChanges = {
  style: (_last: Version, { pick }: Random) => ({ css: pick("red", "green", "blue") }),
  wording: ({ templates, mod }: Version, { below }: Random) => {
    const changed = below(templates.length);
    return {
      templates: templates.map((one, ord) => (ord === changed ? { ...one, wording: `v${mod}` } : one)),
    };
  },
  // Adding in front moves the older templates up by one ord, so ord cannot tell which template is
  // which. One of the three outcomes adds nothing and only reverses the order.
  moreTemplates: ({ templates, mod }: Version, { pick }: Random) => {
    const added = { key: `card${mod}`, wording: "asks" };
    return { templates: pick([...templates, added], [added, ...templates], templates.toReversed()) };
  },
  // At least one template remains. Keeping the last of two moves it to ord 0, where the other one
  // was.
  fewerTemplates: ({ templates }: Version, { pick }: Random) => ({
    templates: pick(templates.slice(-1), templates.slice(0, 1), templates.toReversed()),
  }),
  fields: ({ fields, mod }: Version, { pick, below }: Random) => {
    const renamed = below(fields.length);
    // The learner may have a field of this name, too.
    const added = { key: `field${mod}`, name: pick(`Field ${mod}`, "Hint") };
    // If the drawn name is already in use, only the renaming is left to pick, so no two fields
    // share a name.
    return {
      fields: pick(
        ...(fields.some(({ name }) => name === added.name)
          ? []
          : [
              [...fields, added],
              [added, ...fields],
            ]),
        fields.map((field, position) => (position === renamed ? { ...field, name: `Name ${mod}` } : field)),
      ),
    };
  },
  // The digit comes from the mod: 101 gives 3 and 103 gives 5, so it never meets the 1 and 2 of
  // the first version. The third choice drops all earlier notes, which is one way into
  // extendedDecks.
  notes: ({ guids, deck, mod }: Version, { pick }: Random) => ({
    guids: pick(guids.slice(-1), [...guids, `${deck}${(mod % 10) + 2}`], [`${deck}${(mod % 10) + 2}`]),
  }),
};

/**
 * All versions of a deck. Its author either rewrites, adds or deletes templates: after several of these changes,
 * nobody could tell which template is which.
 */
function writeDeck(first: Version, random: Random): readonly Version[] {
  const kinds = random.pick<(keyof typeof authorsChanges)[]>(
    ["style", "wording", "fields", "notes"],
    ["style", "moreTemplates"],
    ["style", "fewerTemplates"],
  );
  const versions = [first];
  for (let count = 0; count < 3; count += 1) {
    // The mod rises even if the change happens to pick the same style again: 100 is followed by
    // 101, 102 and 103.
    const last = { ...versions.at(-1)!, mod: versions.at(-1)!.mod + 1 };
    versions.push({ ...last, ...authorsChanges[random.pick(...kinds)](last, random) });
  }
  return versions;
}

async function importVersion(database: AppDatabase, version: Version, policy: MergePolicy) {
  const { deck, typeId: id, mod, css, fields, templates, guids } = version;
  const did = { Poems: 1501, Code: 1502 }[deck];
  // Found by its key, because the author may have renamed the field and the templates need its
  // current name.
  const word = fields.find(({ key }) => key === "word")!.name;
  // A field's text names its key and its note, as in "word of Poems1", so a text in the wrong
  // field shows up in the question. The note's id joins the deck's number and the guid's digit:
  // 1501 and Poems3 give 15013 in every version.
  const file = await buildPackage({
    decks: { [did]: deck },
    notetypes: [
      {
        id,
        name: "Cards",
        mod,
        css,
        fields: fields.map(({ name }) => name),
        templates: templates.map(({ key, wording }) => [`${key} ${wording} {{${word}}}`, "answer"]),
      },
    ],
    notes: guids.map((guid) => ({
      id: Number(did + guid.slice(-1)),
      guid,
      mid: id,
      mod,
      fields: fields.map(({ key }) => `${key} of ${guid}`),
      cards: templates.map((_, ord) => ({ did, ord })),
    })),
  });
  const { packageId } = await database.runJob(analysePackage, { file });
  await database.runJob(importPackage, { packageId, policy });
}

interface ShownCard {
  readonly id: number;
  readonly deck: string;
  readonly guid: string;
  readonly mid: NotetypeId;
  readonly ord: number;
  readonly schedule: string;
  readonly tags: string;
  readonly css: string;
  /** The key of its template, how that asks, and the word. */
  readonly question: string;
  /** What the learner has typed. */
  readonly hint: string;
}

/**
 * Sorted by card id, so that lists from before and after an import can be compared directly. The
 * question is filled in by field name: "card1 asks {{Front}}" becomes "card1 asks word of Poems1".
 */
async function shownCards(database: AppDatabase): Promise<ShownCard[]> {
  const notetypes = await AnkiNotetypeRepository.getAllNotetypes(database);
  const rows = await database.runSelect<Omit<ShownCard, "css"> & { flds: string }>(
    `SELECT cards.id, decks.name AS deck, guid, mid, flds, ord, tags, queue || ' ' || reps || ' ' || ivl AS schedule
     FROM cards JOIN notes ON notes.id = nid JOIN decks ON decks.id = did ORDER BY cards.id`,
  );
  return rows.map(({ flds, ...card }) => {
    const { css, tmpls, flds: fields } = notetypes.find(({ id }) => id === card.mid)!;
    const texts = flds.split("\x1f");
    // A name that the note type lacks gives an empty text, since findIndex returns -1 and there is
    // no text at that position.
    const textOf = (name: string) => texts[fields.findIndex((field) => field.name === name)] ?? "";
    // A card without a template asks "nothing", which then counts as its key and shows up as a
    // difference in the comparisons.
    const { qfmt = "nothing" } = tmpls.find((template) => template.ord === card.ord) ?? {};
    return {
      ...card,
      css,
      question: qfmt.replace(/\{\{(.*)\}\}/, (_, name) => textOf(name)),
      hint: texts.find((text) => text.startsWith("like ")) ?? "",
    };
  });
}

/**
 * Compared before and after an import, not expected to be empty, as a collection may have unused
 * note types from the start.
 */
const unusedNotetypes = (database: AppDatabase) =>
  database.runSelect("SELECT id, name FROM notetypes WHERE id NOT IN (SELECT mid FROM notes) ORDER BY id");

/** What the learner does with the cards of one note type between two imports. */
const learnersActions = {
  // Reaches the cards with even or with odd ids, in all decks that use the note type, and gives
  // them an interval from 1 to 90.
  study: (database: AppDatabase, { id }: AnkiNotetype, { below }: Random) =>
    database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement(
        `UPDATE cards SET queue = 2, type = 2, reps = reps + 1, ivl = ?
         WHERE id % 2 = ? AND nid IN (SELECT id FROM notes WHERE mid = ?)`,
        [below(90) + 1, below(2), id],
      ),
    ),
  tag: (database: AppDatabase, { id }: AnkiNotetype) =>
    database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE notes SET tags = ' hard ' WHERE mid = ?", [id]),
    ),
  addField: (database: AppDatabase, before: AnkiNotetype) =>
    database.runInDatabaseTransaction(async (transaction) => {
      if (before.flds.some(({ name }) => name === "Hint")) return;
      const now = Date.now();
      const ord = before.flds.length;
      const hint = { field: noteField({ name: "Hint", ord, id: newPartId(now, ord) }) };
      // Old fields carry their former position as origin; the new one has none. The field has to
      // be added before the next statement, which appends to the end of flds and so writes into
      // whichever field is last.
      const fields = [...before.flds.map((field, origin) => ({ field, origin })), hint];
      await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now });
      await transaction.runStatement("UPDATE notes SET flds = flds || 'like ' || guid WHERE mid = ?", [
        before.id,
      ]);
    }),
  renameField: (database: AppDatabase, before: AnkiNotetype) =>
    database.runInDatabaseTransaction(async (transaction) => {
      // The app accepts each name only once.
      if (before.flds.some(({ name }) => name === "My word")) return;
      // Renames the first field, whatever its key is by now. The templates have to follow from the
      // old name to the new one, or shownCards would find no text for them.
      const fields = before.flds.map((field, origin) => ({
        field: origin === 0 ? { ...field, name: "My word" } : field,
        origin,
        nameInTemplates: field.name,
      }));
      await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now: Date.now() });
    }),
  addTemplate: (database: AppDatabase, { id, tmpls, flds }: AnkiNotetype) =>
    database.runInDatabaseTransaction(async (transaction) => {
      if (tmpls.some(({ name }) => name === "Own")) return;
      const place = { notetypeId: id, now: Date.now() };
      // No author's version has the key "own", so the check of the author's changes passes over
      // these cards, while the check that all cards stay includes them.
      const texts = { name: "Own", qfmt: `own asks {{${flds[0]!.name}}}`, afmt: "", bqfmt: "", bafmt: "" };
      const { ord } = await AnkiNotetypeRepository.saveTemplate(transaction, { ...texts, ...place });
      await AnkiNotetypeRepository.makeCards(transaction, { ...place, ord });
    }),
  rewriteTemplate: (database: AppDatabase, { id, tmpls }: AnkiNotetype) =>
    database.runInDatabaseTransaction((transaction) => {
      const [first] = tmpls as [AnkiTemplate];
      // The first word between two spaces is the wording: "card1 asks {{Front}}" becomes "card1
      // mine {{Front}}". The key in front must survive, as ownWordings is looked up by it.
      const qfmt = first.qfmt.replace(/ \S+ /, " mine ");
      return AnkiNotetypeRepository.saveTemplate(transaction, {
        ...{ ...first, qfmt },
        ...{ notetypeId: id, now: Date.now() },
      });
    }),
  deleteTemplate: (database: AppDatabase, { id, tmpls }: AnkiNotetype) =>
    database.runInDatabaseTransaction(async (transaction) => {
      const place = { notetypeId: id, ord: tmpls[0]!.ord, now: Date.now() };
      // The only template of a note type is kept. liveWithDecks repeats this condition when it
      // records deleted templates, so the two must change together.
      if (tmpls.length > 1) await AnkiNotetypeRepository.deleteTemplate(transaction, place);
    }),
  restyle: (database: AppDatabase, before: AnkiNotetype) =>
    database.runInDatabaseTransaction((transaction) => {
      const fields = before.flds.map((field, origin) => ({ field, origin }));
      const changes = { css: "mine" };
      return AnkiNotetypeRepository.updateNotetype(transaction, { before, changes, fields, now: Date.now() });
    }),
};

/** Removes from all note types what earlier versions of the app did not store. */
const makeOlder = (database: AppDatabase) =>
  database.runInDatabaseTransaction(async (transaction) => {
    // The JSON is stored as a BLOB, so it is cast to text and back. The path is pasted into the
    // SQL and has to be a plain literal.
    const without = (path: string) => `config = CAST(json_remove(CAST(config AS TEXT), '${path}') AS BLOB)`;
    await transaction.runStatement(`UPDATE notetypes SET ${without("$.imported")}`);
    await transaction.runStatement(`UPDATE templates SET ${without("$.id")}`);
    await transaction.runStatement(
      `UPDATE fields SET ${without("$.id")} WHERE CAST(config AS TEXT) ->> 'id' < 1000000000000000`,
    );
  });

/**
 * "card1 asks word of Poems1" gives "card1".
 */
const keyOf = ({ question }: ShownCard) => question.split(" ")[0]!;
/** What an update never changes. */
const lasting = (card: ShownCard) => ({
  id: card.id,
  schedule: card.schedule,
  template: keyOf(card),
  hint: card.hint,
  isTagged: card.tags.includes("hard"),
});

/**
 * All choices come from one generator, so the seed in a failure's story repeats them. Only the
 * times taken from the clock differ.
 */
async function liveWithDecks(seed: number) {
  const random = randomNumbers(seed);
  const { pick, below } = random;
  const database = await openTestCollection(
    importJobs({
      media: memoryMediaStore(),
      openDatabase: openInMemory,
      // No import can fail for lack of space here.
      freeSpace: async () => Number.POSITIVE_INFINITY,
      now: Date.now,
    }),
  );
  // The authors make their changes before those of the learner, or after them.
  const mod = pick(100, 4_000_000_000);
  const names = pick(["Front", "Back"], ["Word", "Meaning"]);
  // With 700 twice, the decks of two authors bring note types with the same id, whose contents may
  // drift apart from version to version.
  const typeIds = pick([700, 700], [700, 800]);
  const decks = (["Poems", "Code"] as const).map((deck, index) =>
    writeDeck(
      {
        deck,
        typeId: typeIds[index]!,
        mod,
        css: pick("red", "green"),
        fields: ["word", "meaning"].map((key, position) => ({ key, name: names[position]! })),
        templates: pick(["card1"], ["card1", "card2"]).map((key) => ({ key, wording: "asks" })),
        guids: [`${deck}1`, `${deck}2`],
      },
      random,
    ),
  );
  const policy = pick<MergePolicy>("always", "ifNewer", "never", "keepBoth");
  const isOldCollection = below(4) === 0;
  const story = [`Seed ${seed}, ${policy}${isOldCollection ? ", from an earlier version of the app" : ""}`];
  const imported = new Map<string, number>();
  /** What the learner has changed: the style of a deck, and the templates by deck and key. */
  const ownStyles = new Set<string>();
  // Entries here and in deletedTemplates read like "Poems card1". The deck comes first, so that
  // isEdited can find them by their beginning.
  const ownWordings = new Set<string>();
  const deletedTemplates = new Set<string>();
  /** Decks that got a package without any known note. It may have brought a note type of its own. */
  const extendedDecks = new Set<string>();

  for (let step = 0; step < 6; step += 1) {
    const versions = pick(...decks);
    const { deck } = versions[0]!;
    const last = imported.get(deck) ?? -1;
    // An older version can only be told from a newer one if the deck has a note type of its own.
    const isOlder = last > 0 && imported.size === 1 && !isOldCollection && below(4) === 0;
    // Goes one or two versions ahead, up to 3: after 1 comes 2 or 3, and after 3 the same version
    // again. For a new deck, last is -1, so it starts with 0 or 1.
    const number = isOlder ? last - 1 : Math.min(3, last + 1 + below(2));
    // An older version does not lower the number, so the checks still expect the style and wording
    // of the newest one.
    imported.set(deck, Math.max(last, number));
    const version = versions[number]!;
    const newest = versions[imported.get(deck)!]!;
    story.push(`import ${JSON.stringify(version)}`);
    const before = await shownCards(database);
    const unusedBefore = await unusedNotetypes(database);
    await importVersion(database, version, policy);
    const after = await shownCards(database);
    const told = story.join("\n");

    const isOther = (card: ShownCard) => card.deck !== deck;
    expect(after.filter(isOther), `Other decks stay as they are.\n${told}`).toEqual(before.filter(isOther));

    const present = new Set(before.map(({ id }) => id));
    // Only the list from after the import is filtered, so a card that has disappeared fails the
    // comparison, too.
    expect(
      after.filter(({ id }) => present.has(id)).map(lasting),
      `All cards stay, with their schedule and what the learner has typed.\n${told}`,
    ).toEqual(before.map(lasting));

    const deckBefore = before.filter((card) => card.deck === deck);
    // The length is checked because every is true for an empty list, and a deck without cards is
    // new, not extended.
    if (deckBefore.length > 0 && deckBefore.every(({ guid }) => !version.guids.includes(guid)))
      extendedDecks.add(deck);
    const isEdited = [...ownStyles, ...ownWordings, ...deletedTemplates].some((one) => one.startsWith(deck));
    // An extended deck is checked only if the learner has not edited it and its newest version has
    // just been imported.
    if (!isOldCollection && !(extendedDecks.has(deck) && (isEdited || version !== newest))) {
      const wordings = new Map(newest.templates.map(({ key, wording }) => [key, wording]));
      // Leaves out the learner's own templates and those the author has deleted, for which the
      // newest version has no wording. In an extended deck, only notes of this package count.
      const cards = after.filter(
        (card) =>
          card.deck === deck &&
          wordings.has(keyOf(card)) &&
          (!extendedDecks.has(deck) || version.guids.includes(card.guid)),
      );
      expect(
        cards.map(({ css, question }) => ({ css, question })),
        `The author's changes arrive, except where the learner has changed the same thing.\n${told}`,
      ).toEqual(
        cards.map((card) => {
          const key = keyOf(card);
          // The learner's wording wins under every policy. The guid below is cut after the deck's
          // name and one digit, because the field was filled with the guid from the package.
          const wording = ownWordings.has(`${deck} ${key}`) ? "mine" : wordings.get(key);
          return {
            css: ownStyles.has(deck) ? "mine" : newest.css,
            question: `${key} ${wording} word of ${card.guid.slice(0, deck.length + 1)}`,
          };
        }),
      );
      const newCards = after.filter(({ id }) => !present.has(id));
      expect(
        newCards.filter((card) => deletedTemplates.has(`${card.deck} ${keyOf(card)}`)),
        `Deleted templates do not return.\n${told}`,
      ).toEqual([]);
    }

    // Whole cards are compared, with their ids, so a doubled card or a changed schedule would
    // fail.
    if (policy !== "keepBoth") {
      await importVersion(database, version, policy);
      expect(await shownCards(database), `A second import changes nothing.\n${told}`).toEqual(after);
    }
    // Asked before the learner acts, so that a difference can only come from the imports.
    expect(await unusedNotetypes(database), `No unused note type is left behind.\n${told}`).toEqual(
      unusedBefore,
    );

    // Draws a card, not a note type: those with many cards come up more often, and it may belong
    // to the other deck.
    const { mid } = pick(...after);
    const notetype = (await AnkiNotetypeRepository.getNotetypeById(database, mid))!;
    const cards = after.filter((card) => card.mid === mid);
    // If both decks use the note type, the learner's change counts for both.
    const users = new Set(cards.map((card) => card.deck));
    const actions = Object.keys(learnersActions) as (keyof typeof learnersActions)[];
    // Without the imported version, a template that was rewritten here and moved there cannot be recognized.
    const action = pick(...actions.filter((one) => !isOldCollection || one !== "rewriteTemplate"));
    story.push(`${action} in ${[...users]}`);
    await learnersActions[action](database, notetype, random);
    // Taken from the cards as they were before the action. Rewriting and deleting both act on the
    // first template, and a deleted one could no longer be read from its cards.
    const changed = new Set(
      cards.filter(({ ord }) => ord === notetype.tmpls[0]!.ord).map((card) => `${card.deck} ${keyOf(card)}`),
    );
    for (const user of action === "restyle" ? users : []) ownStyles.add(user);
    for (const template of action === "rewriteTemplate" ? changed : []) ownWordings.add(template);
    for (const template of action === "deleteTemplate" && notetype.tmpls.length > 1 ? changed : [])
      deletedTemplates.add(template);
    // Repeated after each step, so that every import after the first meets note types without
    // these entries.
    if (isOldCollection) await makeOlder(database);
  }
}

// Plays the seeds 1016 to 1040, or 25 from SEED on. With SEED set to the number in a failure's
// story, that history comes first.
it("keeps what a learner expects of deck updates, in random sequences", async () => {
  const first = Number(process.env.SEED ?? 1016);
  for (let seed = first; seed < first + 25; seed += 1) await liveWithDecks(seed);
}, 60_000);
