/*
 * Fills an empty collection with a fixed set of decks, notes, cards and reviews, on which the
 * database benches run. SQLite generates the rows itself from a counter, and every value follows
 * from the row's number and the given time, so each fill with the same time gives the same data.
 * Benches take ids and sizes from the exported fixture, and some search for texts that are written
 * here.
 */
import type { SqliteConnection } from "../src/core/db/engine/SqliteConnection";
import type { DeckId, NotetypeId } from "../src/core/db/ids";
import { ankiNotetype, cardTemplate, noteField } from "../src/core/db/notetypes/AnkiNotetype";
import { notetypeStatements } from "../src/core/db/notetypes/notetypeStatements";

/** The size of the collection on which everything is measured. */
export const fixture = {
  cards: 100_000,
  decks: 500,
  /** One deck has 10,000 of the cards. */
  largeDeck: 1000 as DeckId,
  largeDeckCards: 10_000,
  firstNote: 1_600_000_000_000,
  /** The last 20,000 notes have a custom note type. */
  ownNotetype: 1_650_000_000_000 as NotetypeId,
  ownNotes: 20_000,
  reviews: 1_000_000,
};

const { cards, decks, largeDeck, largeDeckCards, firstNote, ownNotetype, ownNotes, reviews } = fixture;

/**
 * Starts an SQL statement with a table n that counts from 0 to one less than the given number:
 * counting(3) yields 0, 1 and 2.
 */
const counting = (to: number) =>
  `WITH RECURSIVE n (i) AS (VALUES (0) UNION ALL SELECT i + 1 FROM n WHERE i < ${to - 1})`;

/** Ten years of study: 30 % of the cards are new, 5 % are in learning steps, and the others are reviews. */
export function fillCollection(connection: SqliteConnection, now: number) {
  // Decks, notes and cards store seconds, while the ids of reviews are in milliseconds and use now
  // itself.
  const seconds = Math.floor(now / 1000);
  // The first 10,000 cards go to deck 1000. The others are spread over decks 1001 to 1499, about
  // 180 in each: card 10,000 has the remainder 20 and goes to deck 1021.
  const deckOfCard = `CASE WHEN i < ${largeDeckCards} THEN ${largeDeck} ELSE ${largeDeck} + 1 + i % ${decks - 1} END`;
  // Deck 1000 is "Course 0" and deck 1003 "Course 0::Unit 3". Each note has one card with the same
  // id. Of 20 cards, 6 are new, 1 is in learning and 13 are reviews, due between 20 days ago and
  // 99 days ahead. The 200,000 latest reviews cover about 180 days, and the other 800,000 about
  // nine and a half years. Their ids count back from now without repeating, since the older part
  // starts where the recent one ends.
  const statements = [
    `${counting(decks)} INSERT INTO decks (id, name, mtime_secs, usn, common, kind)
     SELECT ${largeDeck} + i,
       'Course ' || (i / 10) || CASE WHEN i % 10 = 0 THEN '' ELSE '::Unit ' || (i % 10) END,
       ${seconds}, -1, CAST('{"conf":1}' AS BLOB), CAST('{"kind":"normal"}' AS BLOB) FROM n`,

    `${counting(cards)} INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
     SELECT ${firstNote} + i, 'bench' || i, CASE WHEN i < ${cards - ownNotes} THEN 1600000000000 ELSE ${ownNotetype} END, ${seconds} - i, -1, ' unit' || (i % 40) || ' ',
       'Das Wort Nummer ' || i || ' steht <b>hier</b> in einem kurzen Satz' || char(31)
         || '第' || i || '个单词的意思，还有一个<i>例句</i>在这里。[sound:word-' || i || '.mp3]',
       'Das Wort Nummer ' || i, i, 0, '' FROM n`,

    `${counting(cards)}, kinds AS (
       SELECT i, CASE WHEN i % 20 < 6 THEN 0 WHEN i % 20 = 6 THEN 1 ELSE 2 END AS queue FROM n)
     INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, "left", odue, odid, flags, data)
     SELECT ${firstNote} + i, ${firstNote} + i, ${deckOfCard}, 0, ${seconds} - i, -1, queue, queue,
       CASE queue WHEN 0 THEN i WHEN 1 THEN ${seconds} - i % 600 ELSE ${seconds} + (i % 120 - 20) * 86400 END,
       CASE queue WHEN 2 THEN 1 + i % 200 ELSE 0 END, 2500, queue * 3, i % 50 = 0, 0, 0, 0, 0,
       CASE queue WHEN 0 THEN '' ELSE '{"s":' || (1 + i % 200) || '.25,"d":5.5,"step":0}' END FROM kinds`,

    // Ten years of reviews: one every 78 seconds in the last half year, one in six minutes before.
    `${counting(reviews)} INSERT INTO revlog (id, cid, usn, ease, ivl, last_ivl, factor, time, type)
     SELECT ${now} - CASE WHEN i < ${2 * cards} THEN (i + 1) * 78000 ELSE ${2 * cards * 78000} + (i + 1 - ${2 * cards}) * 375000 END,
       ${firstNote} + i * 7 % ${cards}, -1, 1 + i % 4, 1 + i % 90, i % 40, 2500, 2000 + i % 9000, i % 3 > 0 FROM n`,
  ];
  for (const statement of statements) connection.run(statement);
  // The last 20,000 notes already refer to this id. Their texts have two parts, divided by
  // character 31, to match the two fields.
  const own = ankiNotetype({
    id: ownNotetype,
    name: "Sentences",
    flds: ["Sentence", "Meaning"].map((name, ord) => noteField({ name, ord })),
    tmpls: [cardTemplate({ name: "Card 1", ord: 0, qfmt: "{{Sentence}}", afmt: "{{Meaning}}" })],
  });
  // Uses the app's own statements, so the note type is stored just as the app would write it.
  for (const { sql, params } of notetypeStatements(own, { now })) connection.run(sql, params);
}
