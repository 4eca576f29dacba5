/** In gems, charged with the result. Suggestions and parsing a document are free. */
export const aiPrices = { answer: 1, cards: 2, look: 2 } as const;

/** In gems, for hearing a card with the server's voice. Charged once per card. */
export const heardCardPrice = 1;

/** In energy, charged when a card is studied for the first time on a day. */
export const cardEnergyPrice = 1;
