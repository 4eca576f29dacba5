import { createContext, type ReactNode, useContext } from "react";

/** The id for the title of a dialog or sheet, which screen readers use as its name. */
export const LayerTitleId = createContext<string | undefined>(undefined);

/** The heading of a dialog or sheet. */
export function LayerTitle({ className, children }: { className: string; children: ReactNode }) {
  return (
    <h2 id={useContext(LayerTitleId)} className={className}>
      {children}
    </h2>
  );
}
