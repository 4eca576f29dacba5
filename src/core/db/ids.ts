/** Ids are branded with what they identify, so that a card id cannot be passed as a deck id. */
type Id<Name extends string> = number & { readonly idOf: Name };

export type NoteId = Id<"note">;
export type CardId = Id<"card">;
export type DeckId = Id<"deck">;
export type DeckConfigId = Id<"deckConfig">;
export type NotetypeId = Id<"notetype">;

export const defaultDeckId = 1 as DeckId;
export const defaultDeckConfigId = 1 as DeckConfigId;
