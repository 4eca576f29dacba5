/** Lists show plain text, in which a blank of a card stands as "cloze:act:answer" between two signs of its own. */
export const listBlank = (answer: string) => `\uFFF9cloze:act:${answer}\uFFFA`;

/** Finds them, with the answer as its one group; "cloze:hint:…" is another form of them. */
export const listBlanks = /\uFFF9cloze:(?:act|hint):(.*?)\uFFFA/g;
