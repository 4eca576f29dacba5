import { expect, it } from "vitest";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import type { NotetypeId } from "../../core/db/ids";
import { type AnkiNotetype, newPartId, noteField } from "../../core/db/notetypes/AnkiNotetype";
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
  readonly guids: readonly string[];
}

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

const authorsChanges = {
  style: (_last: Version, { pick }: Random) => ({ css: pick("red", "green", "blue") }),
  wording: ({ templates, mod }: Version, { below }: Random) => {
    const changed = below(templates.length);
    return {
      templates: templates.map((one, ord) => (ord === changed ? { ...one, wording: `v${mod}` } : one)),
    };
  },
  moreTemplates: ({ templates, mod }: Version, { pick }: Random) => {
    const added = { key: `card${mod}`, wording: "asks" };
    return { templates: pick([...templates, added], [added, ...templates], templates.toReversed()) };
  },
  fewerTemplates: ({ templates }: Version, { pick }: Random) => ({
    templates: pick(templates.slice(-1), templates.slice(0, 1), templates.toReversed()),
  }),
  fields: ({ fields, mod }: Version, { pick, below }: Random) => {
    const renamed = below(fields.length);
    return {
      fields: pick(
        [...fields, { key: `field${mod}`, name: `Field ${mod}` }],
        fields.map((field, position) => (position === renamed ? { ...field, name: `Name ${mod}` } : field)),
      ),
    };
  },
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
    const last = { ...versions.at(-1)!, mod: versions.at(-1)!.mod + 1 };
    versions.push({ ...last, ...authorsChanges[random.pick(...kinds)](last, random) });
  }
  return versions;
}

async function importVersion(database: AppDatabase, version: Version, policy: MergePolicy) {
  const { deck, typeId: id, mod, css, fields, templates, guids } = version;
  const did = { Poems: 1501, Code: 1502 }[deck];
  const word = fields.find(({ key }) => key === "word")!.name;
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
  readonly schedule: string;
  readonly tags: string;
  readonly css: string;
  /** The key of its template, how that asks, and the word. */
  readonly question: string;
  /** What the learner has typed. */
  readonly hint: string;
}

async function shownCards(database: AppDatabase): Promise<ShownCard[]> {
  const notetypes = await AnkiNotetypeRepository.getAllNotetypes(database);
  const rows = await database.runSelect<Omit<ShownCard, "css"> & { flds: string; ord: number }>(
    `SELECT cards.id, decks.name AS deck, guid, mid, flds, ord, tags, queue || ' ' || reps || ' ' || ivl AS schedule
     FROM cards JOIN notes ON notes.id = nid JOIN decks ON decks.id = did ORDER BY cards.id`,
  );
  return rows.map(({ flds, ord, ...card }) => {
    const { css, tmpls, flds: fields } = notetypes.find(({ id }) => id === card.mid)!;
    const texts = flds.split("\x1f");
    const textOf = (name: string) => texts[fields.findIndex((field) => field.name === name)] ?? "";
    const { qfmt = "nothing" } = tmpls.find((template) => template.ord === ord) ?? {};
    return {
      ...card,
      css,
      question: qfmt.replace(/\{\{(.*)\}\}/, (_, name) => textOf(name)),
      hint: textOf("Hint"),
    };
  });
}

/** What the learner does with the cards of one note type between two imports. */
const learnersActions = {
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
      const fields = [...before.flds.map((field, origin) => ({ field, origin })), hint];
      await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now });
      await transaction.runStatement("UPDATE notes SET flds = flds || 'like ' || guid WHERE mid = ?", [
        before.id,
      ]);
    }),
  renameField: (database: AppDatabase, before: AnkiNotetype) =>
    database.runInDatabaseTransaction((transaction) => {
      const fields = before.flds.map((field, origin) => ({
        field: origin === 0 ? { ...field, name: "My word" } : field,
        origin,
        nameInTemplates: field.name,
      }));
      return AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now: Date.now() });
    }),
  addTemplate: (database: AppDatabase, { id, tmpls, flds }: AnkiNotetype) =>
    database.runInDatabaseTransaction(async (transaction) => {
      if (tmpls.some(({ name }) => name === "Own")) return;
      const place = { notetypeId: id, now: Date.now() };
      const texts = { name: "Own", qfmt: `own asks {{${flds[0]!.name}}}`, afmt: "", bqfmt: "", bafmt: "" };
      const { ord } = await AnkiNotetypeRepository.saveTemplate(transaction, { ...texts, ...place });
      await AnkiNotetypeRepository.makeCards(transaction, { ...place, ord });
    }),
};

const keyOf = ({ question }: ShownCard) => question.split(" ")[0]!;
/** What an update never changes. */
const lasting = (card: ShownCard) => ({
  id: card.id,
  schedule: card.schedule,
  template: keyOf(card),
  hint: card.hint,
  isTagged: card.tags.includes("hard"),
});

async function liveWithDecks(seed: number) {
  const random = randomNumbers(seed);
  const { pick, below } = random;
  const database = await openTestCollection(
    importJobs({
      media: memoryMediaStore(),
      openDatabase: openInMemory,
      freeSpace: async () => Number.POSITIVE_INFINITY,
      now: Date.now,
    }),
  );
  // The authors make their changes before those of the learner, or after them.
  const mod = pick(100, 4_000_000_000);
  const names = pick(["Front", "Back"], ["Word", "Meaning"]);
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
  const policy = pick<MergePolicy>("always", "ifNewer", "never");
  const story = [`Seed ${seed}, ${policy}`];
  const imported = new Map<string, number>();
  const edited = new Set<string>();

  for (let step = 0; step < 5; step += 1) {
    const versions = pick(...decks);
    const { deck } = versions[0]!;
    const number = Math.min(3, (imported.get(deck) ?? -1) + 1 + below(2));
    imported.set(deck, number);
    const version = versions[number]!;
    story.push(`import ${JSON.stringify(version)}`);
    const before = await shownCards(database);
    await importVersion(database, version, policy);
    const after = await shownCards(database);
    const told = story.join("\n");

    const isOther = (card: ShownCard) => card.deck !== deck;
    expect(after.filter(isOther), `Other decks stay as they are.\n${told}`).toEqual(before.filter(isOther));

    const present = new Set(before.map(({ id }) => id));
    expect(
      after.filter(({ id }) => present.has(id)).map(lasting),
      `All cards stay, with their schedule and what the learner has typed.\n${told}`,
    ).toEqual(before.map(lasting));

    if (policy === "always" && !edited.has(deck)) {
      const wordings = new Map(version.templates.map(({ key, wording }) => [key, wording]));
      const cards = after.filter((card) => version.guids.includes(card.guid) && wordings.has(keyOf(card)));
      expect(
        cards.map(({ css, question }) => ({ css, question })),
        `The author's changes arrive.\n${told}`,
      ).toEqual(
        cards.map((card) => ({
          css: version.css,
          question: `${keyOf(card)} ${wordings.get(keyOf(card))} word of ${card.guid}`,
        })),
      );
    }

    await importVersion(database, version, policy);
    expect(await shownCards(database), `A second import changes nothing.\n${told}`).toEqual(after);

    const { mid } = pick(...after);
    const notetype = (await AnkiNotetypeRepository.getNotetypeById(database, mid))!;
    const users = new Set(after.filter((card) => card.mid === mid).map((card) => card.deck));
    const action = pick(...(Object.keys(learnersActions) as (keyof typeof learnersActions)[]));
    story.push(`${action} in ${[...users]}`);
    await learnersActions[action](database, notetype, random);
    if (!["study", "tag"].includes(action)) for (const user of users) edited.add(user);
  }
}

it("keeps what a learner expects of deck updates, in random sequences", async () => {
  const first = Number(process.env.SEED ?? 1016);
  for (let seed = first; seed < first + 25; seed += 1) await liveWithDecks(seed);
}, 60_000);
