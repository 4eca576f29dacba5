import { appDatabaseProvider } from "../core/db/appDatabaseProvider";
import { rebuildIndexes } from "../core/db/setup/rebuildIndexes";
import { atom } from "../core/state/atom";
import { commonTexts } from "../core/ui/commonTexts";
import { navigatorProvider } from "../core/ui/navigator/navigatorProvider";
import { useText } from "../core/ui/useText";
import { Button } from "../core/ui/widgets/Button";
import { DialogBox } from "../core/ui/widgets/DialogBox";
import { beginAnew } from "./bootstrap";
import { collectionFailureProvider, reopenCollection } from "./collectionFailureProvider";
import { startTexts } from "./start/startTexts";

type WayOn = "retry" | "seeTheRest" | "beginAnew";

/** For a collection that did open, though something in it cannot be read. Whoever has lost nothing hears nothing. */
export const tellOfDamage = atom(null, async (get, set) => {
  const isWhole = await get(appDatabaseProvider)
    .runJob(rebuildIndexes, undefined)
    .catch(() => false);
  if (isWhole) return;
  const navigator = get(navigatorProvider);
  const wayOn = await navigator.showDialog<WayOn>((close) => <DamageDialog onChoose={close} />);
  if (wayOn === "retry") await set(reopenCollection);
  if (wayOn !== "beginAnew") return;
  const { beginAnew: confirm, reallyBeginAnew: body } = startTexts;
  if (await navigator.confirm({ title: confirm, body, confirm, danger: true }))
    await beginAnew().catch((error) => set(collectionFailureProvider, error));
});

function DamageDialog({ onChoose }: { onChoose: (way: WayOn) => void }) {
  const say = useText();
  return (
    <DialogBox title={say(startTexts.partlyDamaged)}>
      {say(startTexts.partlyDamagedBody)}
      <div className="mt-5 flex flex-col gap-1">
        <Button onClick={() => onChoose("retry")}>{say(commonTexts.retry)}</Button>
        <Button kind="secondary" onClick={() => onChoose("seeTheRest")}>
          {say(startTexts.seeTheRest)}
        </Button>
        <Button kind="quiet" onClick={() => onChoose("beginAnew")}>
          {say(startTexts.beginAnew)}
        </Button>
      </div>
    </DialogBox>
  );
}
