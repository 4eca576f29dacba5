import type { ReactNode } from "react";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import { classes } from "../classes";

interface RowProps {
  icon?: ReactNode;
  title: ReactNode;
  /** A second, less prominent line. */
  detail?: ReactNode;
  /** At the right: the current choice, a switch or a number. */
  value?: ReactNode;
  onTap?: () => void;
  chevron?: boolean;
  danger?: boolean;
  /** For a row that can be selected: what screen readers say of the check mark in `value`. */
  isSelected?: boolean;
}

/** One line of a list or a settings group. */
export function Row({ icon, title, detail, value, onTap, chevron = !!onTap, danger, isSelected }: RowProps) {
  const content = (
    <>
      {icon && (
        <span
          className={classes(
            "@max-[11rem]:hidden shrink-0 text-[1.375rem]",
            danger ? "text-danger" : "text-brand",
          )}
        >
          {icon}
        </span>
      )}
      {/* If large text leaves too little space, the value moves below the title. */}
      <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-1">
        <span className="min-w-0 flex-[1_1_5rem]">
          <span className={classes("block font-semibold text-base", danger && "text-danger")}>{title}</span>
          {detail && <span className="mt-0.5 block text-muted text-sm">{detail}</span>}
        </span>
        {value !== undefined && <span className="max-w-full text-muted text-sm">{value}</span>}
      </span>
      {chevron && <ChevronIcon className="-mr-1 shrink-0 text-muted text-xl opacity-60" />}
    </>
  );
  const look = "flex min-h-13 w-full min-w-0 items-center gap-3 px-4 py-2.5 text-left";
  return onTap ? (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={onTap}
      className={classes(look, "transition-colors active:bg-raised")}
    >
      {content}
    </button>
  ) : (
    <div className={look}>{content}</div>
  );
}

/** Rows with a common heading, in one card. */
export function RowGroup({ title, children }: { title?: ReactNode; children: ReactNode }) {
  return (
    <section className="mb-5">
      {title && <h2 className="mb-2 px-1 font-bold text-muted text-sm">{title}</h2>}
      <div className="@container divide-y divide-line/60 overflow-hidden rounded-[1.25rem] border border-line/60 bg-surface shadow-card [&_button:focus-visible]:-outline-offset-2">
        {children}
      </div>
    </section>
  );
}
