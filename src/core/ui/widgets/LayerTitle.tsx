import { type ComponentPropsWithRef, createContext, useContext } from "react";

/** The id for the title of a dialog or sheet, which screen readers use as its name. */
export const LayerTitleId = createContext<string | undefined>(undefined);

/** The heading of a dialog or sheet. */
export function LayerTitle(props: ComponentPropsWithRef<"h2">) {
  return <h2 id={useContext(LayerTitleId)} {...props} />;
}
