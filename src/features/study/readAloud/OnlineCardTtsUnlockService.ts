import type { CardId } from "../../../core/db/ids";
import { readJson, writeJson } from "../../../core/state/storedJson";
import type { PreferenceStore } from "../../../platform/PreferenceStore";

const key = "quorva_kit_online_tts_unlocked_card_ids";

/** The cards that the server's voice may read. Each has been paid for once. */
export class OnlineCardTtsUnlockService {
  private readonly cardIds: Set<CardId>;

  constructor(private readonly store: PreferenceStore) {
    this.cardIds = new Set(readJson<CardId[]>(store, key));
  }

  isUnlocked(cardId: CardId): boolean {
    return this.cardIds.has(cardId);
  }

  markUnlocked(cardId: CardId) {
    this.cardIds.add(cardId);
    writeJson(this.store, key, [...this.cardIds]);
  }
}
