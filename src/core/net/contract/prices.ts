/** In gems, taken when the result is there. Proposals, and reading a document, are free. */
export const aiPrices = { answer: 1, cards: 2, look: 2 } as const;

/** In gems: a card heard with the server's voice, once for ever. */
export const heardCardPrice = 1;

/** In points of energy: a card, when it is studied for the first time on a day. */
export const cardEnergyPrice = 1;
