import { appDatabaseProvider } from "../core/db/appDatabaseProvider";
import { repairCollection } from "../core/db/device/repairCollection";
import { type Outcome, outcomeOf } from "../core/db/engine/changeCollection";
import { atom } from "../core/state/atom";
import { screenLanguageProvider } from "../core/state/effectiveLocaleProvider";
import { commonTexts } from "../core/ui/commonTexts";
import { navigatorProvider } from "../core/ui/navigator/navigatorProvider";
import { useSaving } from "../core/ui/useSaving";
import { useText } from "../core/ui/useText";
import { Button } from "../core/ui/widgets/Button";
import { DialogBox } from "../core/ui/widgets/DialogBox";
import { resetCollection } from "./bootstrap";
import { collectionFailureProvider, reopenCollection } from "./collectionFailureProvider";
import { salvageCollection } from "./salvageCollection";
import { startTexts } from "./start/startTexts";

type Choice = "retry" | "startOver";

/** Offers to salvage a collection that opens, but has damaged parts. Shows nothing if no data is lost. */
export const reportDamage = atom(null, async (get, set) => {
  const database = get(appDatabaseProvider);
  const isWhole = await database.runJob(repairCollection, {}).catch(() => false);
  if (isWhole) return;
  const navigator = get(navigatorProvider);
  const lostDeck = startTexts.lostDeck[get(screenLanguageProvider)];
  const salvage = () => outcomeOf(salvageCollection(database, lostDeck));
  const choice = await navigator.showDialog<Choice>(
    (close) => <DamageDialog onSalvage={salvage} onChoose={close} />,
    { isFirm: true },
  );
  if (choice === "retry") await set(reopenCollection);
  if (choice !== "startOver") return;
  const { startOver: confirm, reallyStartOver: body } = startTexts;
  if (await navigator.confirm({ title: confirm, body, confirm, danger: true }))
    await resetCollection().catch((error) => set(collectionFailureProvider, error));
});

interface DamageDialogProps {
  onSalvage: () => Promise<Outcome>;
  onChoose: (choice: Choice) => void;
}

function DamageDialog({ onSalvage, onChoose }: DamageDialogProps) {
  const say = useText();
  const { isBusy, error, save } = useSaving(onSalvage, () => location.reload());
  return (
    <DialogBox title={say(startTexts.partlyDamaged)}>
      {say(startTexts.partlyDamagedBody)}
      <p role="alert" className="mt-2 text-danger empty:hidden">
        {error && say(error)}
      </p>
      <div className="mt-5 flex flex-col gap-1">
        <Button disabled={isBusy} onClick={() => onChoose("retry")}>
          {say(commonTexts.retry)}
        </Button>
        <Button kind="secondary" busy={isBusy} onClick={save}>
          {say(startTexts.keepTheRest)}
        </Button>
        <Button kind="quiet" disabled={isBusy} onClick={() => onChoose("startOver")}>
          {say(startTexts.startOver)}
        </Button>
      </div>
    </DialogBox>
  );
}
