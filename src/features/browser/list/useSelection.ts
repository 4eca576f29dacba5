import { useEffect, useMemo, useRef, useState } from "react";
import { type Atom, useAtomValue, useSetAtom, type WritableAtom } from "../../../core/state/atom";
import type { Loaded } from "../../../core/state/loaded";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";

/** A list whose rows can be picked. */
interface PickableList<Id> {
  readonly list: Atom<Loaded<{ readonly query: unknown }>>;
  /** Which of these its query finds, on whatever page they stand. */
  readonly findAmong: WritableAtom<null, [readonly Id[]], Promise<Id[]>>;
}

/**
 * Picking several rows of a list: a long press begins it, the back button ends it. What a filter or a search hides is no
 * longer picked.
 */
export interface Selection<Id> {
  readonly isSelecting: boolean;
  readonly ids: ReadonlySet<Id>;
  /** False for the moment after a filter has changed in which some of the rows may still leave. */
  readonly isSettled: boolean;
  /** Stays the same while rows are picked, so that a list need not draw all of them anew. */
  readonly actions: SelectionActions<Id>;
}

export interface SelectionActions<Id> {
  /** With the row that was pressed, or with none. */
  start(id?: Id): void;
  toggle(id: Id): void;
  /** Picks all of these, or none when all are picked already. */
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
