import { useEffect, useMemo, useRef, useState } from "react";
import { type Atom, useAtomValue, useSetAtom, type WritableAtom } from "../../../core/state/atom";
import type { Loaded } from "../../../core/state/loaded";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";

interface SelectableList<Id> {
  readonly query: Atom<unknown>;
  /** The loaded rows, with the query that they were loaded for. */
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
  /** False after a filter or a search has changed, until the rows that it hides are deselected. */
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

export function useSelection<Id>({ query, list, findAmong }: SelectableList<Id>): Selection<Id> {
  const navigator = useNavigator();
  const [selectedIds, setSelectedIds] = useState<ReadonlySet<Id>>();
  const currentQuery = useAtomValue(query);
  const loadedQuery = useAtomValue(list).data?.query;
  // The query that all selected rows match. Rows of the previous query can be selected until the next is loaded.
  const [checkedQuery, setCheckedQuery] = useState(loadedQuery);
  const isChecked = !selectedIds?.size || checkedQuery === loadedQuery;
  const find = useSetAtom(findAmong);
  useEffect(() => {
    if (isChecked) return setCheckedQuery(loadedQuery);
    let isOutdated = false;
    find([...selectedIds]).then((matchingIds) => {
      if (isOutdated) return;
      setSelectedIds(new Set(matchingIds));
      setCheckedQuery(loadedQuery);
    });
    return () => {
      isOutdated = true;
    };
  }, [isChecked, selectedIds, loadedQuery, find]);

  const endMode = useRef(() => {});
  const actions = useMemo((): SelectionActions<Id> => {
    const change = (next: (ids: ReadonlySet<Id>) => ReadonlySet<Id>) =>
      setSelectedIds((ids) => ids && next(ids));
    return {
      start(id) {
        setSelectedIds(id === undefined ? none : new Set([id]));
        endMode.current = navigator.enterMode(() => setSelectedIds(undefined));
      },
      toggle: (id) =>
        change((ids) => new Set(ids.has(id) ? [...ids].filter((other) => other !== id) : [...ids, id])),
      toggleAll: (all) => change((ids) => (areAllSelected(ids, all) ? none : new Set([...ids, ...all]))),
      end: () => endMode.current(),
    };
  }, [navigator]);
  return {
    isSelecting: selectedIds !== undefined,
    ids: selectedIds ?? none,
    isSettled: !selectedIds?.size || (isChecked && loadedQuery === currentQuery),
    actions,
  };
}

export const areAllSelected = <Id>(selectedIds: ReadonlySet<Id>, ids: readonly Id[]) =>
  ids.length > 0 && ids.every((id) => selectedIds.has(id));
