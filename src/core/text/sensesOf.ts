const inBrackets = /\([^()]*\)|（[^（）]*）|\[[^[\]]*\]/g;
/** But "1/2" and "3,5" are one number. */
const betweenSenses = /[;；、|]|(?<!\d)[,，/]|[,，/](?!\d)|\sor\s|或/;
const article = /^(?:the|an?|to)\s+/i;

/**
 * The whole text, and what else would be right: "big; huge" says two things, and whoever says one of them is right. Remarks
 * in brackets say none.
 */
export function sensesOf(text: string): string[] {
  const parts = text.replace(inBrackets, "").split(betweenSenses);
  return [text, ...parts.map((part) => part.trim().replace(article, ""))].filter(Boolean);
}
