import { AppLogger } from "../../../core/AppLogger";
import type { AppDatabase } from "../../../core/db/engine/AppDatabase";
import type { CardId } from "../../../core/db/ids";
import type { GamePlayerRoundResult, GameRoundResult } from "../../../core/net/contract/game";
import { loadCardItems } from "../../cards/loadCardItems";
import { Rating } from "../../schedule/Rating";
import { submitReview } from "../../schedule/submitReview";

/**
 * Stores an answer as an extra review of the learner's own copy of the card. Does nothing if there is no such
 * card, or if it is suspended or buried.
 */
export async function reviewFromGame(
  database: AppDatabase,
  { noteGuid, cardOrd }: Pick<GameRoundResult, "noteGuid" | "cardOrd">,
  { isCorrect, timeSpentMs }: Pick<GamePlayerRoundResult, "isCorrect" | "timeSpentMs">,
  now: number,
): Promise<void> {
  const [card] = await database.runSelect<{ id: CardId }>(
    `SELECT cards.id FROM notes JOIN cards ON cards.nid = notes.id
     WHERE guid = ? AND cards.ord = ? AND cards.queue >= 0`,
    [noteGuid, cardOrd],
  );
  const [item] = card ? await loadCardItems(database, [card.id]) : [];
  if (!item) return;
  const stored = await submitReview(database, {
    cardId: item.card.id,
    rating: isCorrect ? Rating.good : Rating.again,
    answerMs: timeSpentMs,
    isExtra: true,
    options: item.options,
    now,
  });
  if (stored.ok) database.announceChange();
  else AppLogger.warning("[Game] An answer could not be stored as a review", stored.error.en);
}
