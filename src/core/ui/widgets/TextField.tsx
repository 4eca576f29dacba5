import { type ComponentPropsWithRef, type ReactNode, useId } from "react";
import { classes } from "../classes";
import { sendOnEnter } from "../sendOnEnter";

interface TextFieldProps
  extends Omit<
    ComponentPropsWithRef<"input"> & ComponentPropsWithRef<"textarea">,
    "onChange" | "value" | "ref"
  > {
  label?: ReactNode;
  value: string;
  onChange: (value: string) => void;
  /** Shown below the field, whose text stays. */
  error?: ReactNode;
  /** Shown without an error, and reserves space for one, so that buttons below do not move under a finger. */
  hint?: ReactNode;
  multiline?: boolean;
  /** For messages: the field grows with its text, and Enter sends it. */
  onSend?: () => void;
  /** Shown before the text, to tell what belongs in the field. */
  icon?: ReactNode;
  /** A button at the end of the field. */
  action?: ReactNode;
}

/** A textarea that gets the focus when it appears has its cursor before the text, unlike an input. */
const moveCursorToEnd = (area: HTMLTextAreaElement | null) =>
  area?.setSelectionRange(area.value.length, area.value.length);

export function TextField({
  label,
  value,
  onChange,
  error,
  hint,
  multiline,
  onSend,
  icon,
  action,
  className,
  ...props
}: TextFieldProps) {
  const id = useId();
  const field = {
    id,
    value,
    "aria-invalid": !!error,
    "aria-describedby": error || hint ? `${id}-note` : undefined,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
    className: classes(
      "block w-full text-ellipsis rounded-2xl border bg-raised/50 px-4 py-2.5 text-base text-ink outline-none transition-colors placeholder:text-muted/60",
      error ? "border-danger" : "border-line/70 focus:border-brand",
      !!icon && "pl-11",
      !!action && "pr-13",
      // The height of five lines.
      onSend && "field-sizing-content max-h-31 resize-none",
      className,
    ),
    ...(onSend && { rows: 1, enterKeyHint: "send" as const, onKeyDown: sendOnEnter(onSend) }),
    ...props,
  };
  return (
    <div>
      {label && (
        <label htmlFor={id} className="mb-1.5 block px-1 font-bold text-muted text-sm">
          {label}
        </label>
      )}
      <div className="relative">
        {icon && (
          <span aria-hidden className="absolute top-1/2 left-3.5 -translate-y-1/2 text-muted text-xl">
            {icon}
          </span>
        )}
        {multiline || onSend ? (
          <textarea rows={4} {...field} ref={props.autoFocus ? moveCursorToEnd : undefined} />
        ) : (
          <input type="text" {...field} />
        )}
        {action && (
          <span className={classes("absolute right-1", onSend ? "bottom-px" : "top-1/2 -translate-y-1/2")}>
            {action}
          </span>
        )}
      </div>
      {(error || hint) && (
        <p id={`${id}-note`} className="mt-1.5 grid px-1 text-sm *:[grid-area:1/1]">
          {hint && <span className={error ? "invisible" : "text-muted"}>{hint}</span>}
          {error && (
            <span role="alert" className="text-danger">
              {error}
            </span>
          )}
        </p>
      )}
    </div>
  );
}
