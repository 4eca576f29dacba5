import type { ReactNode } from "react";
import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import { classes } from "../classes";

interface VoiceTileProps {
  icon: ReactNode;
  name: string;
  /** Small labels beside the name. */
  chips?: ReactNode;
  detail?: string;
  /** Technical data, in small letters. */
  figures?: string;
  selected: boolean;
  /** Selects the voice. */
  onTap: () => void;
  /** Buttons for other actions, at the end. */
  actions?: ReactNode;
  /** Shown below, over the full width. */
  children?: ReactNode;
}

/** A voice for reading aloud, or a model for dictation. A tap selects it. */
export function VoiceTile({
  icon,
  name,
  chips,
  detail,
  figures,
  selected,
  onTap,
  actions,
  children,
}: VoiceTileProps) {
  return (
    <li
      className={classes(
        "rounded-[1.25rem] border shadow-card transition-colors duration-180",
        selected ? "border-brand bg-brand-soft" : "border-line/60 bg-surface",
      )}
    >
      <div className="flex items-center pr-2">
        <button
          type="button"
          aria-pressed={selected}
          onClick={onTap}
          className="flex min-w-0 flex-1 items-center gap-3 rounded-[1.25rem] py-3 pl-3.5 text-left"
        >
          <span className="relative flex size-10.5 shrink-0 items-center justify-center rounded-full bg-raised text-2xl text-brand">
            {icon}
            {selected && (
              <CheckIcon className="absolute -right-1 -bottom-1 rounded-full bg-surface text-lg" />
            )}
          </span>
          <span className="min-w-0 flex-1">
            <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
              <span className="line-clamp-2 font-semibold text-base">{name}</span>
              {chips}
            </span>
            {detail && <span className="mt-0.5 line-clamp-2 text-muted text-sm">{detail}</span>}
            {figures && <span className="mt-0.5 block text-muted text-xs">{figures}</span>}
          </span>
        </button>
        {actions}
      </div>
      {children}
    </li>
  );
}
