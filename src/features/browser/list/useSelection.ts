import { useMemo, useRef, useState } from "react";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";

/** Picking several rows of a list: a long press begins it, the back button ends it. */
export interface Selection<Id> {
  readonly isSelecting: boolean;
  readonly ids: ReadonlySet<Id>;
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

export function useSelection<Id>(): Selection<Id> {
  const navigator = useNavigator();
  const [picked, setPicked] = useState<ReadonlySet<Id>>();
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
  return { isSelecting: picked !== undefined, ids: picked ?? none, actions };
}

export const isAllPicked = <Id>(ids: ReadonlySet<Id>, all: readonly Id[]) =>
  all.length > 0 && all.every((id) => ids.has(id));
