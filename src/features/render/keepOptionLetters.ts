/** The letter of an option, and the space after it. */
const optionLetter = /(?<=^|\s)([A-Z]\.) (?=\S)/g;

/** Inserts non-breaking spaces, so that no option letter is left alone at the end of a line. */
export const keepOptionLetters = (text: string) => text.replace(optionLetter, "$1\u00a0");
