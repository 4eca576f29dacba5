import DoneIcon from "~icons/material-symbols/check-circle-outline-rounded";
import GameIcon from "~icons/material-symbols/sports-esports-outline-rounded";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { AssetDialog } from "./AssetDialog";
import { texts } from "./texts";

type DailyLimitKind = "packLimit" | "globalLimit";

interface DailyQuotaDialogProps {
  kind: DailyLimitKind;
  /** The limit that was reached, in cards. */
  count: number;
}

/** What the learner does next. `undefined` if they only close the dialog. */
type Choice = "leave" | "games";

function DailyQuotaDialog({
  kind,
  count,
  onChoose,
}: DailyQuotaDialogProps & { onChoose: (choice: Choice) => void }) {
  const say = useText();
  const details = { packLimit: texts.packLimitDetail, globalLimit: texts.globalLimitDetail };
  return (
    <AssetDialog
      icon={<DoneIcon />}
      title={texts[kind]}
      detail={details[kind](count)}
      actions={
        <>
          <Button wide icon={<GameIcon className="text-lg" />} onClick={() => onChoose("games")}>
            {say(texts.openGames)}
          </Button>
          <Button wide kind="quiet" onClick={() => onChoose("leave")}>
            {say(texts.leaveReview)}
          </Button>
        </>
      }
    >
      <p className="flex items-center justify-center gap-1.5 font-semibold">
        <GameIcon className="shrink-0 text-lg" />
        {say(texts.gamesAreFree)}
      </p>
      <p className="mt-0.5 text-muted text-xs">{say(texts.gamesAreFreeDetail)}</p>
    </AssetDialog>
  );
}

export function showDailyQuotaDialog(
  navigator: Navigator,
  limit: DailyQuotaDialogProps,
): Promise<Choice | undefined> {
  return navigator.showDialog<Choice>((close) => <DailyQuotaDialog {...limit} onChoose={close} />, {
    isFirm: true,
  });
}
