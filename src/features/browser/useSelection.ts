import { useRef, useState } from "react";
import { useNavigator } from "../../core/ui/navigatorProvider";

/** Picking several rows of a list: a long press begins it, the back button ends it. */
export interface Selection<Id> {
  readonly isSelecting: boolean;
  readonly ids: ReadonlySet<Id>;
  start(id: Id): void;
  toggle(id: Id): void;
  /** Picks all of these, or none when all are picked already. */
  toggleAll(ids: readonly Id[]): void;
  end(): void;
}

const none: ReadonlySet<never> = new Set();

export function useSelection<Id>(): Selection<Id> {
  const navigator = useNavigator();
  const [picked, setPicked] = useState<ReadonlySet<Id>>();
  const end = useRef(() => {});
  const ids = picked ?? none;
  return {
    isSelecting: picked !== undefined,
    ids,
    start(id) {
      if (picked) return;
      setPicked(new Set([id]));
      end.current = navigator.enterMode(() => setPicked(undefined));
    },
    toggle(id) {
      const next = new Set(ids);
      if (!next.delete(id)) next.add(id);
      setPicked(next);
    },
    toggleAll: (all) => setPicked(isAllPicked(ids, all) ? new Set() : new Set([...ids, ...all])),
    end: () => end.current(),
  };
}

export const isAllPicked = <Id>(ids: ReadonlySet<Id>, all: readonly Id[]) =>
  all.length > 0 && all.every((id) => ids.has(id));
