const marks =
  /(`+)[^`][\s\S]*?\1|\*\*(?!\s)(?<bold>[^*\n]+)(?<!\s)\*\*|^#{2,6}(?=[^#\s])|^\[(?=\^[^\]\s]+\]:)/gm;
const letter = /[\p{L}\p{N}]/u;
const sign = /[\p{P}\p{S}]/u;
/** The narrowest space in Unicode. */
const hairSpace = "\u200a";

/**
 * Fixes Markdown that models often get wrong. Bold words need spaces around them, which Chinese text lacks:
 * in "**“光”**是", the parser finds no end and makes the following text bold. So this inserts hair spaces, and
 * a space after the "##" of a heading. It also escapes footnotes, because the parser drops those whose
 * reference is in another block.
 */
export const repairMarkdown = (text: string): string =>
  text.replace(marks, (found, ...rest) => {
    const [at, , { bold }] = rest.slice(-3) as [number, string, { bold?: string }];
    if (found.startsWith("#")) return `${found} `;
    if (found === "[") return "\\[";
    if (!bold) return found;
    const before = letter.test(text[at - 1] ?? "") && sign.test(bold[0]!) ? hairSpace : "";
    const after = sign.test(bold.at(-1)!) && letter.test(text[at + found.length] ?? "") ? hairSpace : "";
    return before + found + after;
  });
