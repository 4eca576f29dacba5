import { type Atom, useAtomValue } from "../../../core/state/atom";
import type { Loaded } from "../../../core/state/loaded";
import { AppToast } from "../../../core/ui/AppToast";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { texts } from "./texts";
import { areAllSelected, type Selection } from "./useSelection";

interface SelectAllButtonProps<Item, Id> {
  list: {
    readonly list: Atom<Loaded<{ readonly items: readonly Item[]; readonly hasMore: boolean }>>;
    idOf(item: Item): Id;
  };
  selection: Selection<Id>;
  unit: "cards" | "notes";
}

/** Selects all loaded rows, and tells the learner if the list has more. */
export function SelectAllButton<Item, Id>({ list, selection, unit }: SelectAllButtonProps<Item, Id>) {
  const say = useText();
  const { data: { items, hasMore } = { items: [], hasMore: false } } = useAtomValue(list.list);
  const ids = items.map(list.idOf);
  const isAllSelected = areAllSelected(selection.ids, ids);
  const toggle = () => {
    selection.actions.toggleAll(ids);
    // A double tap would undo it.
    blockDoubleTap();
    if (!isAllSelected && hasMore) AppToast.info(texts.selectedLoaded({ unit, count: ids.length }));
  };
  return (
    <Button kind="quiet" onClick={toggle} className="shrink-0 px-3 text-brand">
      {say(isAllSelected ? texts.deselectAll : texts.selectAll)}
    </Button>
  );
}
