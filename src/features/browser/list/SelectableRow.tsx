import type { MouseEvent, ReactNode, SyntheticEvent } from "react";
import CheckedIcon from "~icons/material-symbols/check-circle-rounded";
import UncheckedIcon from "~icons/material-symbols/radio-button-unchecked";
import { classes } from "../../../core/ui/classes";

export interface SelectableRowProps {
  isSelecting: boolean;
  isSelected: boolean;
  /** Opens the row, or selects it if `isSelecting`. */
  onTap: (event: MouseEvent) => void;
  /** Starts a selection. */
  onLongPress: () => void;
}

interface FrameProps extends SelectableRowProps {
  /** The row's title for screen readers. Hide it from them in `children`, or they read it twice. */
  label: string;
  /** For the element around `children`. */
  className?: string;
  children: ReactNode;
}

/** A row that opens on a tap and can be selected. Buttons inside it work, except during a selection. */
export function SelectableRow({
  isSelecting,
  isSelected,
  onTap,
  onLongPress,
  label,
  className,
  children,
}: FrameProps) {
  // Browsers report a long press as `contextmenu`.
  const pick = (event: SyntheticEvent) => {
    event.preventDefault();
    if (!isSelecting) onLongPress();
  };
  const isOnRow = ({ target }: MouseEvent) => !(target as Element).closest("button");
  return (
    <div
      className={classes(
        "relative h-full rounded-[1.25rem] border bg-surface shadow-card transition-transform duration-150 has-[>button:active]:scale-98",
        isSelected ? "border-brand" : "border-line/60",
      )}
    >
      <button
        type="button"
        aria-label={label}
        aria-pressed={isSelecting ? isSelected : undefined}
        onClick={onTap}
        onContextMenu={pick}
        className={classes("absolute inset-0 rounded-[1.25rem]", isSelected && "bg-brand/8")}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the button behind it is what the keyboard reaches */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: likewise */}
      <div
        // Scrollable parts of the row cover the button, so their taps arrive here.
        onClick={(event) => isOnRow(event) && onTap(event)}
        onContextMenu={pick}
        className={classes(
          "pointer-events-none relative",
          !isSelecting && "[&_button]:pointer-events-auto",
          className,
        )}
      >
        {children}
      </div>
    </div>
  );
}

export function SelectionMark({ isSelected }: Pick<SelectableRowProps, "isSelected">) {
  const Mark = isSelected ? CheckedIcon : UncheckedIcon;
  return (
    <Mark aria-hidden className={classes("shrink-0 text-2xl", isSelected ? "text-brand" : "text-muted/60")} />
  );
}
