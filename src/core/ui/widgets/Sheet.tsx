import type { ReactNode } from "react";
import { bottomControls } from "../bottomControls";
import { LayerTitle } from "./LayerTitle";

interface SheetProps {
  title?: ReactNode;
  children: ReactNode;
  /** Stays at the bottom: the sheet's buttons. */
  footer?: ReactNode;
}

/** The inside of a sheet that the navigator shows. */
export function Sheet({ title, children, footer }: SheetProps) {
  return (
    <div className="px-4 pt-3 pb-5">
      {title && <LayerTitle className="mb-3 px-1 font-bold text-lg">{title}</LayerTitle>}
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
