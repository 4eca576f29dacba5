import type { ReactNode } from "react";
import PickedIcon from "~icons/material-symbols/check-circle-rounded";
import CircleIcon from "~icons/material-symbols/circle-outline";
import CreateFolderIcon from "~icons/material-symbols/create-new-folder-outline-rounded";
import ChevronIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { texts } from "./texts";

interface DeckPickerTreeRowProps {
  name: string;
  icon: ReactNode;
  depth?: number;
  isPicked: boolean;
  onPick: () => void;
  isExpanded?: boolean;
  /** `undefined` if there are no subdecks to show or hide. */
  onToggle?: () => void;
  /** `undefined` if no subdeck can be created here. */
  onCreateUnder?: () => void;
}

/** One choice in the deck picker: a deck, or the top level. */
export function DeckPickerTreeRow({ name, icon, depth = 0, isPicked, ...props }: DeckPickerTreeRowProps) {
  const { onPick, isExpanded = false, onToggle, onCreateUnder } = props;
  const say = useText();
  const Mark = isPicked ? PickedIcon : CircleIcon;
  return (
    <div
      className={classes(
        "relative flex items-center rounded-2xl transition-colors",
        isPicked && "bg-brand-soft",
      )}
      style={{ marginLeft: `${depth}rem` }}
    >
      <button
        type="button"
        aria-pressed={isPicked}
        onClick={onPick}
        // `after:` extends the button over the whole row, below the other buttons.
        className="flex min-h-11 min-w-0 flex-1 items-center gap-2.5 py-1 pl-2 text-left after:absolute after:inset-0"
      >
        {icon}
        <span
          className={classes("min-w-0 flex-1 text-base", isPicked ? "font-bold text-brand" : "font-semibold")}
        >
          {name}
        </span>
      </button>
      {onToggle && (
        <IconButton
          icon={<ChevronIcon className={classes("transition-transform", isExpanded && "rotate-180")} />}
          label={say((isExpanded ? texts.hideSubdecks : texts.showSubdecks)(name))}
          aria-expanded={isExpanded}
          onClick={onToggle}
          className="relative z-1 text-muted"
        />
      )}
      <Mark
        aria-hidden
        className={classes("mr-3 ml-1 shrink-0 text-xl", isPicked ? "text-brand" : "text-line")}
      />
      {onCreateUnder && (
        <IconButton
          icon={<CreateFolderIcon />}
          label={say(texts.addSubdeckTo(name))}
          onClick={onCreateUnder}
          className="relative z-1 text-muted text-xl"
        />
      )}
    </div>
  );
}
