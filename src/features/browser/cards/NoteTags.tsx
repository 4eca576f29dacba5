import { splitTags } from "../../../core/db/tags";
import { Chip } from "../../../core/ui/widgets/Chip";

/** All tags of a note, on its own page and on those of its cards. */
export function NoteTags({ tags }: { tags: string }) {
  const each = [...new Set(splitTags(tags))];
  if (each.length === 0) return null;
  return (
    <p className="flex flex-wrap gap-1.5">
      {each.map((tag) => (
        <Chip key={tag}># {tag}</Chip>
      ))}
    </p>
  );
}

/** The first tags of a note, among other chips in a list. */
export function FirstTags({ tags }: { tags: string }) {
  const first = [...new Set(splitTags(tags))].slice(0, 3);
  return first.map((tag) => <Chip key={tag}>#{tag.replace(/^#/, "")}</Chip>);
}
