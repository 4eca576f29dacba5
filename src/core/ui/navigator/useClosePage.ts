import { createContext, useContext } from "react";
import type { CloseLayer } from "./Navigator";

export const ClosePageContext = createContext<CloseLayer<unknown>>(() => {});

/**
 * Closes the page that contains the component. If the learner has left it already, nothing happens, while
 * `navigator.back()` would close the page below.
 */
export function useClosePage<Result = void>(): CloseLayer<Result> {
  return useContext(ClosePageContext);
}
