import type { CSSProperties } from "react";
import { attributeOf, isElement, parseHtml } from "../../../core/text/html";
import { applyInlineStyles, inkStyle, parseFontSize } from "../../render/view/native/applyInlineStyles";

/** Elements that the editor draws as what they are; all others are boxes or plain text. */
const drawn = new Set(
  "p ul ol li dl dt dd blockquote h1 h2 h3 h4 h5 h6 table thead tbody tfoot tr td th center sub sup s strike del ins code mark small big kbd ruby rt rp".split(
    " ",
  ),
);

/** How the element looks that an opening tag of a card begins: only what cards may do to their text. */
export function lookOf(openingTag: string): { tag: string; style: string | null } {
  const tagName = /^\s*<([a-z][^\s/>]*)/i.exec(openingTag)?.[1]?.toLowerCase() ?? "";
  const tag = drawn.has(tagName) ? tagName : isInline(tagName) ? "span" : "div";
  if (!/\s(?:style|color|size)\s*=/i.test(openingTag)) {
    return { tag, style: tagName === "a" ? "text-decoration: underline" : null };
  }
  // Alone, a cell or a row is no HTML: for its attributes any element will do.
  const [element] = parseHtml(openingTag.trim().replace(/^<[^\s/>]+/, "<span"));
  if (!element || !isElement(element)) return { tag, style: null };
  const color = attributeOf(element, "color");
  const size = attributeOf(element, "size");
  const style: CSSProperties = {
    ...(tagName === "font" && color && inkStyle(color)),
    ...(tagName === "font" && size && { fontSize: parseFontSize(size) }),
    ...applyInlineStyles(attributeOf(element, "style") ?? ""),
  };
  return { tag, style: cssText(style) };
}

const isInline = (tagName: string) =>
  /^(?:span|font|a|abbr|cite|dfn|label|q|samp|time|tt|var|bdi|bdo)$/.test(tagName);

function cssText(style: CSSProperties): string | null {
  const declarations = Object.entries(style)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}: ${value}`);
  return declarations.join("; ") || null;
}
