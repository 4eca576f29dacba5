import type { CSSProperties } from "react";
import { splitTags } from "../../../core/db/tags";
import { Chip } from "../../../core/ui/widgets/Chip";

/** Text and area, by day and by night: blue, violet, green, amber, rose. */
const colours = [
  ["light-dark(#1d4ed8, #93c5fd)", "light-dark(#e6f0ff, #1e3a6b)"],
  ["light-dark(#6d28d9, #d8c4fe)", "light-dark(#f0ebff, #3b2a72)"],
  ["light-dark(#04724f, #a7f3d0)", "light-dark(#e0f8ec, #064e3b)"],
  ["light-dark(#a14a07, #fde68a)", "light-dark(#fef3d2, #4f2d0b)"],
  ["light-dark(#be123c, #fecdd3)", "light-dark(#ffe8eb, #6b1a37)"],
] as const;

/** A tag has the same colours wherever it stands. */
function tagColours(tag: string): CSSProperties {
  const sum = tag.split("").reduce((total, letter) => total + letter.charCodeAt(0), 0);
  const [color, backgroundColor] = colours[sum % colours.length] ?? colours[0];
  return { color, backgroundColor };
}

const tagsOf = (text: string) => [...new Set(splitTags(text))];

function TagChip({ tag }: { tag: string }) {
  return <Chip style={tagColours(tag)}>#{tag.replace(/^#/, "")}</Chip>;
}

/** All tags of a note, on its own page and on those of its cards. */
export function NoteTags({ tags }: { tags: string }) {
  const all = tagsOf(tags);
  if (all.length === 0) return null;
  return (
    <p className="flex flex-wrap gap-1.5">
      {all.map((tag) => (
        <TagChip key={tag} tag={tag} />
      ))}
    </p>
  );
}

/** The first tags of a note, among other chips in a list. */
export function FirstTags({ tags }: { tags: string }) {
  return tagsOf(tags)
    .slice(0, 3)
    .map((tag) => <TagChip key={tag} tag={tag} />);
}
