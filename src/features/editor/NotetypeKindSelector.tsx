import type { ReactNode } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import DocumentIcon from "~icons/material-symbols/description-outline-rounded";
import DownIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import type { AnkiNotetype } from "../../core/db/AnkiNotetype";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Row } from "../../core/ui/widgets/Row";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { cardTypePresetFor } from "../notetypes/cardTypePresetFor";
import { showNoteTypeSelector } from "../notetypes/NoteTypeSelector";
import {
  type NotetypeCategory,
  notetypeCategories,
  notetypeCategoryOf,
} from "../notetypes/notetypeCategories";
import { notetypeDisplayName } from "../notetypes/notetypeDisplayName";
import { texts } from "../notetypes/texts";
import { firstNotetypeOf } from "./firstNotetypeOf";

interface NotetypeKindSelectorProps {
  notetype?: AnkiNotetype;
  /** What the editor offers for its deck. */
  available: readonly AnkiNotetype[];
  onChange: (notetype: AnkiNotetype) => void;
}

/** What kind of note is written, and of which note type exactly. */
export function NotetypeKindSelector({ notetype, available, onChange }: NotetypeKindSelectorProps) {
  const say = useText();
  const navigator = useNavigator();
  const category = notetype && notetypeCategoryOf(notetype);
  const stock = notetype?.originalStockKind ? cardTypePresetFor(notetype.originalStockKind) : undefined;

  const pick = async (initialCategory?: NotetypeCategory["word"]) => {
    const picked = await showNoteTypeSelector(navigator, { selected: notetype?.id, initialCategory });
    if (picked) onChange(picked);
  };
  const pickCategory = async () => {
    const chosen = await navigator.showSheet<NotetypeCategory>((close) => (
      <CategorySheet current={category} onChoose={close} />
    ));
    if (!chosen) return;
    const first = firstNotetypeOf(chosen, available);
    if (!first) await pick(chosen.word);
    else if (first.id !== notetype?.id) onChange(first);
  };

  return (
    <div className="@container">
      <div className="grid grid-cols-2 gap-2.5">
        <SelectorButton
          icon={category?.icon ?? <TuneIcon aria-hidden />}
          colour={category?.colour}
          label={say(category?.label ?? texts.notetypes)}
          onTap={pickCategory}
        />
        <SelectorButton
          icon={stock?.icon ?? <DocumentIcon aria-hidden />}
          colour={stock?.accent ?? category?.colour}
          label={say(notetype ? notetypeDisplayName(notetype) : texts.notetypes)}
          onTap={() => pick(category?.word)}
        />
      </div>
    </div>
  );
}

interface SelectorButtonProps {
  icon: ReactNode;
  colour?: string;
  label: string;
  onTap: () => void;
}

function SelectorButton({ icon, colour, label, onTap }: SelectorButtonProps) {
  return (
    <button
      type="button"
      aria-haspopup="dialog"
      onClick={onTap}
      className="flex min-h-12 items-center gap-2 rounded-2xl border border-line bg-surface px-2.5 py-1.5 text-left transition-colors active:bg-raised"
    >
      <CategoryIcon icon={icon} colour={colour} />
      <span className="line-clamp-2 min-w-0 flex-1 font-semibold text-sm">{label}</span>
      <DownIcon aria-hidden className="@max-[17rem]:hidden shrink-0 text-lg text-muted" />
    </button>
  );
}

function CategoryIcon({ icon, colour = "var(--brand-text)" }: { icon: ReactNode; colour?: string }) {
  return (
    <span
      className="flex size-[1.625rem] shrink-0 items-center justify-center rounded-lg text-base"
      style={{ color: colour, backgroundColor: `color-mix(in srgb, ${colour} 15%, transparent)` }}
    >
      {icon}
    </span>
  );
}

interface CategorySheetProps {
  current?: NotetypeCategory;
  onChoose: (category: NotetypeCategory) => void;
}

function CategorySheet({ current, onChoose }: CategorySheetProps) {
  const say = useText();
  return (
    <Sheet title={say(texts.notetypes)}>
      <div className="-mx-4">
        {notetypeCategories.map((category) => (
          <Row
            key={category.word}
            icon={<CategoryIcon {...category} />}
            title={say(category.label)}
            value={category === current && <CheckIcon className="text-brand text-xl" />}
            chevron={false}
            onTap={() => onChoose(category)}
          />
        ))}
      </div>
    </Sheet>
  );
}
