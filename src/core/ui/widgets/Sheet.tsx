import type { ReactNode } from "react";
import { bottomControls } from "../bottomControls";
import { classes } from "../classes";
import { LayerTitle } from "./LayerTitle";

interface SheetProps {
  title?: ReactNode;
  /** Buttons beside the title. */
  actions?: ReactNode;
  children: ReactNode;
  /** Stays at the bottom: the sheet's buttons. */
  footer?: ReactNode;
}

/** The content of a sheet. */
export function Sheet({ title, actions, children, footer }: SheetProps) {
  return (
    <div className={classes("px-4 pb-5", !title && "pt-3")}>
      {title && (
        <div className="-mx-4 sticky top-0 z-10 mb-1 flex items-center gap-2 bg-surface px-5 pt-3 pb-2 beside-keyboard:static">
          <LayerTitle className="min-w-0 flex-1 font-bold text-lg">{title}</LayerTitle>
          {actions && <div className="-my-2 -mr-2 flex shrink-0 items-center">{actions}</div>}
        </div>
      )}
      {children}
      {footer && (
        <div
          ref={bottomControls}
          className="-mx-4 -mb-5 sticky bottom-0 z-10 mt-2 flex gap-3 bg-surface px-4 pt-3 pb-5"
        >
          {footer}
        </div>
      )}
    </div>
  );
}
