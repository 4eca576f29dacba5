import type { CSSProperties } from "react";
import { truncateText } from "../../text/truncateText";
import { Chip } from "./Chip";

/** Text and background for light and dark themes: blue, violet, green, amber, magenta. Red means an error. */
const colours = [
  ["light-dark(#1d4ed8, #93c5fd)", "light-dark(#e6f0ff, #1e3a6b)"],
  ["light-dark(#6d28d9, #d8c4fe)", "light-dark(#f0ebff, #3b2a72)"],
  ["light-dark(#04724f, #a7f3d0)", "light-dark(#e0f8ec, #064e3b)"],
  ["light-dark(#a14a07, #fde68a)", "light-dark(#fef3d2, #4f2d0b)"],
  ["light-dark(#a21caf, #f5d0fe)", "light-dark(#fbe8ff, #5b1a66)"],
] as const;

/** Derived from the tag's text, so that a tag has the same colours everywhere. */
function tagColours(tag: string): CSSProperties {
  const sum = tag.split("").reduce((total, letter) => total + letter.charCodeAt(0), 0);
  const [color, backgroundColor] = colours[sum % colours.length] ?? colours[0];
  return { color, backgroundColor };
}

/** In characters. Imported tags can have any length. */
const maxLength = 80;

export function TagChip({ tag }: { tag: string }) {
  const shortTag = truncateText(tag, maxLength);
  return <Chip style={tagColours(shortTag)}>#{shortTag.replace(/^#/, "")}</Chip>;
}
