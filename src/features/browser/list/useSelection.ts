import { useEffect, useMemo, useRef, useState } from "react";
import { type Atom, useAtomValue, useSetAtom, type WritableAtom } from "../../../core/state/atom";
import type { Loaded } from "../../../core/state/loaded";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";

interface PickableList<Id> {
  readonly list: Atom<Loaded<{ readonly query: unknown }>>;
  /** Returns those of the ids that match the list's query, even if their page is not loaded. */
  readonly findAmong: WritableAtom<null, [readonly Id[]], Promise<Id[]>>;
}

/**
 * The selected rows of a list. A long press starts a selection, the back button ends it. Rows that a filter
 * or a search hides are deselected.
 */
export interface Selection<Id> {
  readonly isSelecting: boolean;
  readonly ids: ReadonlySet<Id>;
  /** False after a filter has changed, until the rows that it hides are deselected. */
  readonly isSettled: boolean;
  /** Stays the same object during a selection, so that memoized rows do not render again. */
  readonly actions: SelectionActions<Id>;
}

export interface SelectionActions<Id> {
  /** Starts with the pressed row, or with none. */
  start(id?: Id): void;
  toggle(id: Id): void;
  /** Selects all of these rows. If they are selected already, deselects all. */
  toggleAll(ids: readonly Id[]): void;
  end(): void;
}

const none: ReadonlySet<never> = new Set();

export function useSelection<Id>({ list, findAmong }: PickableList<Id>): Selection<Id> {
  const navigator = useNavigator();
  const [picked, setPicked] = useState<ReadonlySet<Id>>();
  const shownFor = useAtomValue(list).data?.query;
  const [settledFor, setSettledFor] = useState(shownFor);
  const isSettled = !picked?.size || settledFor === shownFor;
  const find = useSetAtom(findAmong);
  useEffect(() => {
    if (isSettled) return setSettledFor(shownFor);
    let isWanted = true;
    find([...picked]).then((found) => {
      if (!isWanted) return;
      setPicked(new Set(found));
      setSettledFor(shownFor);
    });
    return () => {
      isWanted = false;
    };
  }, [isSettled, picked, shownFor, find]);

  const endMode = useRef(() => {});
  const actions = useMemo((): SelectionActions<Id> => {
    const change = (next: (ids: ReadonlySet<Id>) => ReadonlySet<Id>) => setPicked((ids) => ids && next(ids));
    return {
      start(id) {
        setPicked(id === undefined ? none : new Set([id]));
        endMode.current = navigator.enterMode(() => setPicked(undefined));
      },
      toggle: (id) =>
        change((ids) => new Set(ids.has(id) ? [...ids].filter((other) => other !== id) : [...ids, id])),
      toggleAll: (all) => change((ids) => (isAllPicked(ids, all) ? none : new Set([...ids, ...all]))),
      end: () => endMode.current(),
    };
  }, [navigator]);
  return { isSelecting: picked !== undefined, ids: picked ?? none, isSettled, actions };
}

export const isAllPicked = <Id>(ids: ReadonlySet<Id>, all: readonly Id[]) =>
  all.length > 0 && all.every((id) => ids.has(id));
