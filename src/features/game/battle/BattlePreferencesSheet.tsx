import SyncIcon from "~icons/material-symbols/sync-rounded";
import { useText } from "../../../core/ui/useText";
import { Row } from "../../../core/ui/widgets/Row";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { GameAudioSection } from "../sound/GameAudioSection";
import { texts } from "../texts";

/** Settings during a match. Whether answers count as reviews is chosen before it, and only shown here. */
export function BattlePreferencesSheet({ syncFsrs }: { syncFsrs: boolean }) {
  const say = useText();
  return (
    <Sheet title={say(texts.preferences)}>
      <div className="-mx-3">
        <Row
          icon={<SyncIcon />}
          title={say(texts.scheduleSync)}
          detail={say(syncFsrs ? texts.scheduleSyncOn : texts.scheduleSyncOff)}
        />
      </div>
      <div className="mt-3 flex flex-col gap-4">
        <GameAudioSection />
      </div>
    </Sheet>
  );
}
