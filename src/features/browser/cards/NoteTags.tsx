import { splitTags } from "../../../core/db/tags";
import { TagChip } from "../../../core/ui/widgets/TagChip";

const tagsOf = (text: string) => [...new Set(splitTags(text))];

/** All tags of a note, for the pages of the note and its cards. */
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

/** The first tags of a note, for a row in a list. */
export function FirstTags({ tags, max = 3 }: { tags: string; max?: number }) {
  return tagsOf(tags)
    .slice(0, max)
    .map((tag) => <TagChip key={tag} tag={tag} />);
}
