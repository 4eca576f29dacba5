import { AppLogger } from "../../../core/AppLogger";
import type { CardId } from "../../../core/db/ids";
import type { PreferenceStore } from "../../../platform/PreferenceStore";

const key = "quorva_kit_online_tts_unlocked_card_ids";

/** The cards that the server's voice may read: each was paid for once. */
export class OnlineCardTtsUnlockService {
  private readonly cardIds: Set<CardId>;

  constructor(private readonly store: PreferenceStore) {
    this.cardIds = new Set(load(store));
  }

  isUnlocked(cardId: CardId): boolean {
    return this.cardIds.has(cardId);
  }

  markUnlocked(cardId: CardId) {
    this.cardIds.add(cardId);
    this.store.set(key, JSON.stringify([...this.cardIds]));
  }
}

function load(store: PreferenceStore): CardId[] {
  try {
    const cardIds: unknown = JSON.parse(store.getString(key) ?? "[]");
    return Array.isArray(cardIds) ? cardIds : [];
  } catch (error) {
    AppLogger.warning("[OnlineCardTtsUnlockService] the cards that were paid for cannot be read", error);
    return [];
  }
}
