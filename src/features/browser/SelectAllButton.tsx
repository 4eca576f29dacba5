import { AppToast } from "../../core/ui/AppToast";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { texts } from "./texts";
import { isAllPicked, type Selection } from "./useSelection";

interface SelectAllButtonProps<Id> {
  selection: Selection<Id>;
  unit: "cards" | "notes";
  /** The rows that are there to be picked. */
  loaded: readonly Id[];
  /** How many there are altogether, as far as it is known. */
  total?: number;
}

export function SelectAllButton<Id>({ selection, unit, loaded, total = 0 }: SelectAllButtonProps<Id>) {
  const say = useText();
  const isAll = isAllPicked(selection.ids, loaded);
  const toggle = () => {
    selection.actions.toggleAll(loaded);
    if (!isAll && loaded.length < total) AppToast.info(texts.selectedLoaded({ unit, count: loaded.length }));
  };
  return (
    <Button kind="quiet" onClick={toggle} className="shrink-0 px-3 text-brand">
      {say(isAll ? texts.deselectAll : texts.selectAll)}
    </Button>
  );
}
