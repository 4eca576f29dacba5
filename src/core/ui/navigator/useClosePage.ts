import { createContext, useContext } from "react";
import type { CloseLayer } from "./Navigator";

export const ClosePageContext = createContext<CloseLayer<unknown>>(() => {});

/**
 * For a page that closes when its work is done: it closes itself, and not what lies below it when the learner has
 * left meanwhile.
 */
export function useClosePage<Result = void>(): CloseLayer<Result> {
  return useContext(ClosePageContext);
}
