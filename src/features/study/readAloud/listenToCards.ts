import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { deckIdsWithDescendants } from "../../../core/db/DeckRepository";
import type { CardId, DeckId } from "../../../core/db/ids";
import { heardCardPrice } from "../../../core/net/contract/prices";
import { atom } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { preferenceStoreProvider } from "../../../core/state/services";
import { ownDeckName } from "../../../core/text/deckNames";
import { playSilence } from "../../../platform/playSilence";
import { ttsServiceProvider } from "../../audio/TtsService";
import { loadCardItems } from "../../cards/loadCardItems";
import { presentProfile, spendGems } from "../../economy/EnergyProfileNotifier";
import { cardSoundProvider } from "../../render/view/media/cardSound";
import type { CardsToHear } from "../pages";
import { CardAudioPlayer } from "./CardAudioPlayer";
import { buildCardAudioTrack } from "./CardAudioTrack";
import { listeningProvider } from "./listeningProvider";
import { OnlineCardTtsUnlockService } from "./OnlineCardTtsUnlockService";
import { showOnLockScreen } from "./showOnLockScreen";

/** The app has a single player, which is created on first use. */
const openPlayer = atom(null, (get, set): CardAudioPlayer => {
  const existingPlayer = get(listeningProvider);
  if (existingPlayer) return existingPlayer;
  const unlockedCards = new OnlineCardTtsUnlockService(get(preferenceStoreProvider));
  const voice = get(ttsServiceProvider);
  const player = new CardAudioPlayer({
    async loadTrack(cardId) {
      const [item] = await loadCardItems(get(appDatabaseProvider), [cardId]);
      return item && buildCardAudioTrack(item, (text) => text[get(screenLanguageProvider)]);
    },
    async areGone(cardIds) {
      const remainingCards = await get(appDatabaseProvider).runSelect(
        "SELECT 1 FROM cards WHERE id IN (SELECT value FROM json_each(?)) LIMIT 1",
        [JSON.stringify(cardIds)],
      );
      return remainingCards.length === 0;
    },
    speak: (passage, signal) => voice.speak(passage, signal),
    playFile: (fileName, signal) => get(cardSoundProvider).play(fileName, signal),
    playSilence,
    fetchVoice: (passage) => voice.preload(passage),
    isUnlocked: (cardId) => unlockedCards.isUnlocked(cardId),
    hasGem: () => presentProfile(get).totalGems >= heardCardPrice,
    unlock(cardId) {
      if (set(spendGems, heardCardPrice, `online_tts_card_${cardId}`)) unlockedCards.markUnlocked(cardId);
    },
  });
  showOnLockScreen(player);
  get(appDatabaseProvider).onChange(player.refresh);
  set(listeningProvider, player);
  return player;
});

export const listenToCards = atom(null, (_, set, { title, cardIds, start }: CardsToHear) =>
  set(openPlayer).setPlaylist(title, cardIds, start),
);

/**
 * Reads a deck with its subdecks aloud, in the order in which the cards were created. If the player already
 * has these cards, it continues where it is.
 */
export const listenToDeck = atom(null, async (get, set, deckId: DeckId) => {
  const database = get(appDatabaseProvider);
  const decks = await deckIdsWithDescendants(database, deckId, true);
  const [[deck], cards] = await Promise.all([
    database.runSelect<{ name: string }>("SELECT name FROM decks WHERE id = ?", [deckId]),
    database.runSelect<{ id: CardId }>(
      "SELECT id FROM cards WHERE did IN (SELECT value FROM json_each(?)) ORDER BY id",
      [JSON.stringify(decks)],
    ),
  ]);
  const title = ownDeckName(deck?.name ?? "");
  const player = set(openPlayer);
  const now = player.getState();
  const isSame = now.title === title && now.playlist.join() === cards.map(({ id }) => id).join();
  if (!isSame)
    player.setPlaylist(
      title,
      cards.map(({ id }) => id),
    );
  else if (!now.isPlaying) player.resume();
});
