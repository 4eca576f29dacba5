import type { ReactNode } from "react";
import PickedIcon from "~icons/material-symbols/check-circle-rounded";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import CircleIcon from "~icons/material-symbols/circle-outline";
import CreateFolderIcon from "~icons/material-symbols/create-new-folder-outline-rounded";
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
  /** Without it, there is nothing below to show or hide. */
  onToggle?: () => void;
  /** Without it, no deck can be added here. */
  onCreateUnder?: () => void;
}

/** One place that can be chosen in the deck picker. */
export function DeckPickerTreeRow({ name, icon, depth = 0, isPicked, ...props }: DeckPickerTreeRowProps) {
  const { onPick, isExpanded = false, onToggle, onCreateUnder } = props;
  const say = useText();
  const Mark = isPicked ? PickedIcon : CircleIcon;
  return (
    <div
      className={classes("flex items-center rounded-2xl transition-colors", isPicked && "bg-brand-soft")}
      style={{ marginLeft: `${depth}rem` }}
    >
      {onToggle ? (
        <IconButton
          icon={<ChevronIcon className={classes("transition-transform", isExpanded && "rotate-90")} />}
          label={say((isExpanded ? texts.hideSubdecks : texts.showSubdecks)(name))}
          aria-expanded={isExpanded}
          onClick={onToggle}
          className="text-muted"
        />
      ) : (
        <span aria-hidden className="flex w-11 shrink-0 justify-center text-lg text-muted/60">
          {icon}
        </span>
      )}
      <button
        type="button"
        aria-pressed={isPicked}
        onClick={onPick}
        className="flex min-h-11 min-w-0 flex-1 items-center gap-2 py-1 pr-3 text-left"
      >
        <span
          className={classes("min-w-0 flex-1 text-base", isPicked ? "font-bold text-brand" : "font-semibold")}
        >
          {name}
        </span>
        <Mark aria-hidden className={classes("shrink-0 text-xl", isPicked ? "text-brand" : "text-line")} />
      </button>
      {onCreateUnder && (
        <IconButton
          icon={<CreateFolderIcon />}
          label={say(texts.addSubdeckTo(name))}
          onClick={onCreateUnder}
          className="text-muted text-xl"
        />
      )}
    </div>
  );
}
