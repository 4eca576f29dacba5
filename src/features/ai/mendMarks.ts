const marks =
  /(`+)[^`][\s\S]*?\1|\*\*(?!\s)(?<bold>[^*\n]+)(?<!\s)\*\*|^#{2,6}(?=[^#\s])|^\[(?=\^[^\]\s]+\]:)/gm;
const letter = /[\p{L}\p{N}]/u;
const sign = /[\p{P}\p{S}]/u;
/** As thin as a blank can be. */
const hairSpace = "\u200a";

/**
 * Markdown knows bold words by the blanks around them, which Chinese has not: in "**“光”**是" it sees no end, and makes bold
 * what follows. So there is a blank where it looks for one, also behind the signs of a heading. And a footnote is lost where
 * nothing in its own block points to it: it stays as it was written.
 */
export const mendMarks = (text: string): string =>
  text.replace(marks, (found, ...rest) => {
    const [at, , { bold }] = rest.slice(-3) as [number, string, { bold?: string }];
    if (found.startsWith("#")) return `${found} `;
    if (found === "[") return "\\[";
    if (!bold) return found;
    const before = letter.test(text[at - 1] ?? "") && sign.test(bold[0]!) ? hairSpace : "";
    const after = sign.test(bold.at(-1)!) && letter.test(text[at + found.length] ?? "") ? hairSpace : "";
    return before + found + after;
  });
