import { createContext, type ReactNode, useContext } from "react";

/** The id that the title of a dialog or sheet takes, so that a screen reader calls the whole of it so. */
export const LayerTitleId = createContext<string | undefined>(undefined);

/** The heading of a dialog or sheet. */
export function LayerTitle({ className, children }: { className: string; children: ReactNode }) {
  return (
    <h2 id={useContext(LayerTitleId)} className={className}>
      {children}
    </h2>
  );
}
