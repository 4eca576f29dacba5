/** Card lists show plain text, with a cloze blank as "cloze:act:answer" between two special characters. */
export const listBlank = (answer: string) => `\uFFF9cloze:act:${answer}\uFFFA`;

/** Finds encoded blanks, with the answer as the only group. "cloze:hint:…" is another form. */
export const listBlanks = /\uFFF9cloze:(?:act|hint):(.*?)\uFFFA/g;
