import SettingsIcon from "~icons/material-symbols/settings-rounded";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import type { GameSetup } from "../match/GameSessionState";
import { texts } from "../texts";
import { GameRoundIconButton, RoundBackButton } from "../view/GameRoundIconButton";
import { BattlePreferencesSheet } from "./BattlePreferencesSheet";

export function GameBattleTopBar({ deckName, syncFsrs }: GameSetup) {
  const say = useText();
  const navigator = useNavigator();
  return (
    <header className="flex shrink-0 items-center gap-2 px-4 pt-2 pb-1.5">
      <RoundBackButton />
      <span className="mx-auto flex min-w-0 max-w-60 items-center gap-1.5 rounded-full border border-line/60 bg-surface px-3 py-1.5 font-extrabold text-xs shadow-sm">
        <span aria-hidden className="size-2 shrink-0 rounded-full bg-[#0ea5e9] shadow-[0_0_6px_#0ea5e9]" />
        <h1 className="truncate">{deckName}</h1>
      </span>
      <GameRoundIconButton
        icon={<SettingsIcon className="text-lg" />}
        label={say(texts.preferences)}
        onClick={() => navigator.showSheet(() => <BattlePreferencesSheet syncFsrs={syncFsrs} />)}
      />
    </header>
  );
}
