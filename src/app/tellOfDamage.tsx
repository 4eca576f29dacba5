import { appDatabaseProvider } from "../core/db/appDatabaseProvider";
import { outcomeOf } from "../core/db/engine/changeCollection";
import { mendCollection } from "../core/db/setup/mendCollection";
import { atom } from "../core/state/atom";
import { screenLanguageProvider } from "../core/state/effectiveLocaleProvider";
import { AppToast } from "../core/ui/AppToast";
import { commonTexts } from "../core/ui/commonTexts";
import { navigatorProvider } from "../core/ui/navigator/navigatorProvider";
import { useText } from "../core/ui/useText";
import { Button } from "../core/ui/widgets/Button";
import { DialogBox } from "../core/ui/widgets/DialogBox";
import { beginAnew } from "./bootstrap";
import { collectionFailureProvider, reopenCollection } from "./collectionFailureProvider";
import { keepTheRest } from "./keepTheRest";
import { startTexts } from "./start/startTexts";

type WayOn = "retry" | "keepTheRest" | "beginAnew";

/** For a collection that did open, though something in it cannot be read. Whoever has lost nothing hears nothing. */
export const tellOfDamage = atom(null, async (get, set) => {
  const database = get(appDatabaseProvider);
  const isWhole = await database.runJob(mendCollection, {}).catch(() => false);
  if (isWhole) return;
  const navigator = get(navigatorProvider);
  const wayOn = await navigator.showDialog<WayOn>((close) => <DamageDialog onChoose={close} />);
  if (wayOn === "keepTheRest") {
    const lostDeck = startTexts.lostDeck[get(screenLanguageProvider)];
    const outcome = await outcomeOf(keepTheRest(database, lostDeck));
    if (outcome.ok) location.reload();
    else AppToast.error(outcome.error);
  }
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
        <Button kind="secondary" onClick={() => onChoose("keepTheRest")}>
          {say(startTexts.keepTheRest)}
        </Button>
        <Button kind="quiet" onClick={() => onChoose("beginAnew")}>
          {say(startTexts.beginAnew)}
        </Button>
      </div>
    </DialogBox>
  );
}
