const inBrackets = /\([^()]*\)|（[^（）]*）|\[[^[\]]*\]/g;
/** The signs in "1/2" and "3,5" separate nothing. Arabic has a comma and a semicolon of its own. */
const betweenSenses = /[;；、|\u060c\u061b]|(?<!\d)[,，/]|[,，/](?!\d)|\sor\s|或/;
const article = /^(?:the|an?|to)\s+/i;

/**
 * The texts that count as a right answer: the whole text and each of its meanings, such as "big" for "big;
 * huge". Remarks in brackets are left out.
 */
export function acceptedAnswers(text: string): string[] {
  const parts = text.replace(inBrackets, "").split(betweenSenses);
  return [text, ...parts.map((part) => part.trim().replace(article, ""))].filter(Boolean);
}
