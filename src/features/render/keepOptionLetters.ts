/** The letter of an option, and what parts it from its words. */
const optionLetter = /(?<=^|\s)([A-Z]\.) (?=\S)/g;

/** For options in a line of text: no letter stays behind at the end of a line. */
export const keepOptionLetters = (text: string) => text.replace(optionLetter, "$1\u00a0");
