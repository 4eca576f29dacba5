import GameIcon from "~icons/material-symbols/sports-esports-rounded";
import { commonTexts } from "../../../core/ui/commonTexts";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { AssetDialog } from "../../economy/AssetDialog";
import { texts } from "../texts";

function GameLoginDialog({ onAnswer }: { onAnswer: (isWanted: boolean) => void }) {
  const say = useText();
  return (
    <AssetDialog
      icon={<GameIcon />}
      title={texts.loginTitle}
      detail={texts.loginDetail}
      actions={
        <>
          <Button wide onClick={() => onAnswer(true)}>
            {say(texts.logIn)}
          </Button>
          <Button wide kind="quiet" onClick={() => onAnswer(false)}>
            {say(commonTexts.cancel)}
          </Button>
        </>
      }
    >
      {say(texts.loginNote)}
    </AssetDialog>
  );
}

/** Explains that matches need an account. Returns whether the learner wants to log in. */
export async function showGameLoginDialog(navigator: Navigator): Promise<boolean> {
  return (await navigator.showDialog<boolean>((close) => <GameLoginDialog onAnswer={close} />)) ?? false;
}
