import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { isPlaceholder } from "../../core/db/buildDeckTree";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { DatabaseTransaction } from "../../core/db/engine/AppDatabase";
import { changeCollection, type Outcome } from "../../core/db/engine/changeCollection";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { deckSeparator } from "../../core/text/deckNames";

/** A change of decks that a learner starts: `set(changeDeckName, { id, name })` answers how it ended. */
export function deckWrite<Input extends object, Value>(
  write: (transaction: DatabaseTransaction, input: Input & { now: number }) => Promise<Value>,
) {
  return atom(null, (get, _set, input: Input): Promise<Outcome<Value>> => {
    const now = get(clockProvider).now();
    return changeCollection(get(appDatabaseProvider), (transaction) => write(transaction, { ...input, now }));
  });
}

export const createDeck = deckWrite<{ name: string }, DeckId>(DeckRepository.createDeck);
export const changeDeckName = deckWrite<{ id: DeckId; name: string }, void>(DeckRepository.changeDeckName);
export const deleteDeck = deckWrite<{ id: DeckId; deleteNotes: boolean }, void>(DeckRepository.deleteDeck);

/** The id of a deck from the tree. A missing parent is created here, so that there is a deck to work with. */
export const ensureDeck = atom(
  null,
  async (_get, set, { id, name }: Pick<AnkiDeck, "id" | "name">): Promise<Outcome<DeckId>> =>
    isPlaceholder({ id }) ? set(createDeck, { name }) : { ok: true, value: id },
);

/**
 * The full name for what was typed under a parent. "::" makes deeper levels; blanks round a part, and parts without a
 * name, fall away.
 */
export function typedDeckName(typed: string, parentName?: string): string {
  const parts = typed.split(deckSeparator).map((part) => part.trim());
  const name = parts.filter((part) => part !== "").join(deckSeparator);
  return name && parentName ? parentName + deckSeparator + name : name;
}
