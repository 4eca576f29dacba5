import { useState } from "react";
import { useAtomValue } from "../../../core/state/atom";
import type { CardQuery } from "../../browser/findCards";
import { deckCardCountProvider } from "./deckCardCountProvider";

/** The number of matching cards in each deck, by full name. Keeps the previous ones while others are loading. */
export function useCardCounts(filter: CardQuery): ReadonlyMap<string, number> | undefined {
  const { data } = useAtomValue(deckCardCountProvider(filter));
  const [counts, setCounts] = useState(data);
  if (data && data !== counts) setCounts(data);
  return counts;
}
