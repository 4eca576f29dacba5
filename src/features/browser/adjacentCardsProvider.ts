import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { CardId } from "../../core/db/ids";
import { keyed } from "../../core/state/keyed";
import { loaded } from "../../core/state/loaded";

export interface AdjacentCards {
  readonly previous?: CardId;
  readonly next?: CardId;
}

/** The cards before and after a card in the list of its deck, where the newest stands first. */
export const adjacentCardsProvider = keyed((cardId: CardId) =>
  loaded(async (get): Promise<AdjacentCards> => {
    get(collectionChangeCounter);
    // Walks from card to card; by the index on decks, SQLite would read the whole deck.
    const nearest = (sign: "<" | ">", order: "ASC" | "DESC") =>
      `SELECT id FROM cards NOT INDEXED WHERE did = card.did AND id ${sign} card.id ORDER BY id ${order} LIMIT 1`;
    const [row] = await get(appDatabaseProvider).runSelect<{ previous: CardId | null; next: CardId | null }>(
      `SELECT (${nearest(">", "ASC")}) AS previous, (${nearest("<", "DESC")}) AS next FROM cards AS card WHERE id = ?`,
      [cardId],
    );
    return { previous: row?.previous ?? undefined, next: row?.next ?? undefined };
  }),
);
