/*
 * Gives each deck of a package a counterpart in the collection: one with the same full name, or a
 * new one. `byName` starts with the decks present and grows with each one made, so a later request
 * for a name finds the same deck.
 */
import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { inSeconds } from "../../core/db/engine/inSeconds";
import type { SqliteConnection } from "../../core/db/engine/SqliteConnection";
import type { DeckId } from "../../core/db/ids";
import { parentDeckName } from "../../core/text/deckNames";
import type { IdChooser } from "./IdChooser";

/** The deck of a name, which is made when the collection lacks it, together with those above it. */
export type FindDeck = (name: string) => DeckId;

/** Decks are matched by their full names alone. */
export function mergeDecks(
  collection: SqliteConnection,
  decks: readonly AnkiDeck[],
  { ids, now }: { ids: IdChooser; now: number },
): { targets: ReadonlyMap<DeckId, DeckId>; findDeck: FindDeck } {
  const present = collection.rows<Pick<AnkiDeck, "id" | "name">>("SELECT id, name FROM decks");
  const byName = new Map(present.map(({ id, name }) => [name, id]));
  const packaged = new Map(decks.map((deck) => [deck.name, deck]));

  // Parents are made first, by recursion up to a name that is known or has no parent.
  const findDeck: FindDeck = (name) => {
    const known = byName.get(name);
    if (known !== undefined) return known;
    const parent = parentDeckName(name);
    if (parent !== undefined) findDeck(parent);
    // A parent that the package lacks has no wished id and gets the current time.
    const { id: wished, mod = inSeconds(now), usn = -1 } = packaged.get(name) ?? {};
    // The insert itself is the test for a free id: on a conflict it changes no row, and the
    // callback returns false.
    const made = ids.place<DeckId>(
      wished,
      (id) =>
        collection.run(
          `INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (?, ?, ?, ?, x'', x'')
           ON CONFLICT (id) DO NOTHING`,
          [id, name, mod, usn],
        ) === 1,
    );
    byName.set(name, made);
    return made;
  };
  return { targets: new Map(decks.map(({ id, name }) => [id, findDeck(name)])), findDeck };
}
