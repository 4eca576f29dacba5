import type { CSSProperties } from "react";
import { attributeOf, isElement, parseHtml } from "../../../core/text/html";
import { applyInlineStyles, inkStyle, parseFontSize } from "../../render/view/native/applyInlineStyles";

/** Elements that the editor renders as they are. All others become `div` or `span`. */
const drawn = new Set(
  "p ul ol li dl dt dd blockquote h1 h2 h3 h4 h5 h6 table thead tbody tfoot tr td th center sub sup s strike del ins code mark small big kbd ruby rt rp".split(
    " ",
  ),
);

/** Returns the element and style for an opening tag, with only the styles that cards may use for text. */
export function lookOf(openingTag: string): { tag: string; style: string | null } {
  const tagName = /^\s*<([a-z][^\s/>]*)/i.exec(openingTag)?.[1]?.toLowerCase() ?? "";
  const tag = drawn.has(tagName) ? tagName : isInline(tagName) ? "span" : "div";
  if (!/\s(?:style|color|size)\s*=/i.test(openingTag)) {
    return { tag, style: tagName === "a" ? "text-decoration: underline" : null };
  }
  // A table cell or row cannot be parsed on its own, so a `span` takes its attributes.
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
