import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../core/ui/widgets/Chip";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { type NotetypeCategory, notetypeCategories } from "./notetypeCategories";
import { texts } from "./texts";

/** All note types, the learner's own, or the built-in ones. */
export type NoteTypeSourceFilter = "all" | "mine" | "builtin";

export interface NotetypeFilter {
  readonly category?: NotetypeCategory["word"];
  readonly source: NoteTypeSourceFilter;
}

export const noNotetypeFilter: NotetypeFilter = { source: "all" };

/** Works for note types and card templates. */
export const isFromSource = (
  source: NoteTypeSourceFilter,
  { preventDeletion }: { preventDeletion: boolean },
): boolean => source === "all" || preventDeletion === (source === "builtin");

/** The learner's own types have a filter of their own, below. */
const kinds = notetypeCategories.filter(({ word }) => word !== "custom");

interface NotetypeFiltersProps {
  filter: NotetypeFilter;
  onChange: (filter: NotetypeFilter) => void;
  /** The label for the learner's own ones. */
  mine?: Text;
}

/** Filters for a list of note types or card templates, by kind and source. */
export function NotetypeFilters({ filter, onChange, mine = texts.custom }: NotetypeFiltersProps) {
  const say = useText();
  const choose = (category?: NotetypeCategory["word"]) => onChange({ ...filter, category });
  return (
    <div className="flex flex-col gap-2">
      <ChipRow>
        <ChoiceChip selected={!filter.category} onTap={() => choose()}>
          {say(texts.all)}
        </ChoiceChip>
        {kinds.map(({ word, label, icon }) => (
          <ChoiceChip key={word} icon={icon} selected={filter.category === word} onTap={() => choose(word)}>
            {say(label)}
          </ChoiceChip>
        ))}
      </ChipRow>
      <SegmentedSwitch
        label={say(texts.source)}
        options={[
          { value: "all", label: say(texts.all) },
          { value: "mine", label: say(mine) },
          { value: "builtin", label: say(texts.builtin) },
        ]}
        value={filter.source}
        onChange={(source) => onChange({ ...filter, source })}
      />
    </div>
  );
}
