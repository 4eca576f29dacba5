import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../core/ui/widgets/Chip";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { type NotetypeCategory, notetypeCategories } from "./notetypeCategories";
import { texts } from "./texts";

/** Whose they are: everybody's, the learner's own, those that came with the app. */
export type NoteTypeSourceFilter = "all" | "mine" | "builtin";

export interface NotetypeFilter {
  readonly category?: NotetypeCategory["word"];
  readonly source: NoteTypeSourceFilter;
}

export const noNotetypeFilter: NotetypeFilter = { source: "all" };

/** For note types and card templates alike. */
export const isFromSource = (
  source: NoteTypeSourceFilter,
  { preventDeletion }: { preventDeletion: boolean },
): boolean => source === "all" || preventDeletion === (source === "builtin");

/** The learner's own are told by the switch below. */
const kinds = notetypeCategories.filter(({ word }) => word !== "custom");

interface NotetypeFiltersProps {
  filter: NotetypeFilter;
  onChange: (filter: NotetypeFilter) => void;
  /** What the learner's own are called here. */
  mine?: Text;
}

/** Above a list of note types or card templates: what kind, and whose. */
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
