import { useEffect, useLayoutEffect } from "react";
import { useAtomValue } from "../../../core/state/atom";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useAskBeforeLeaving } from "../../../core/ui/navigator/useAskBeforeLeaving";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { DialogBox } from "../../../core/ui/widgets/DialogBox";
import { AssetIcon } from "../../economy/AssetIcon";
import { GameMatchingPage } from "../match/GameMatchingPage";
import { GameRoomPage } from "../match/GameRoomPage";
import { texts } from "../texts";
import { GameBackdrop } from "../view/GameBackdrop";
import { currentGame } from "./currentGame";
import type { GameBattle } from "./GameBattle";
import { GameBattlePage } from "./GameBattlePage";

/** The current match, from the search for an opponent to the result. */
export function GamePage() {
  const battle = useAtomValue(currentGame);
  return <GameBackdrop>{battle && <Game battle={battle} />}</GameBackdrop>;
}

function Game({ battle }: { battle: GameBattle }) {
  const { session } = battle;
  const { phase, snapshot, hasLeft } = useAtomValue(session.state);
  const navigator = useNavigator();
  const isOver = snapshot?.status === "gameOver";
  const isPlaying = phase === "battle" && !isOver;
  const close = useAskBeforeLeaving((isPlaying || phase === "found") && !hasLeft, async () => {
    // An opponent was just found. For this moment, the back button does nothing.
    if (!isPlaying) return false;
    return (
      (await navigator.showDialog<boolean>((answer) => <ExitDialog battle={battle} onAnswer={answer} />)) ??
      false
    );
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: closes once
  useEffect(() => {
    if (hasLeft) close();
  }, [hasLeft]);

  const screen = phase === "found" ? "matching" : isOver ? "over" : phase;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a double tap on "Play Again" would cancel the match
  useLayoutEffect(blockDoubleTap, [screen]);
  return (
    <div key={screen} className="flex min-h-0 flex-1 animate-[home-in_260ms] flex-col">
      {phase === "battle" ? (
        <GameBattlePage battle={battle} />
      ) : phase === "ready" ? (
        <GameRoomPage session={session} />
      ) : (
        <GameMatchingPage session={session} />
      )}
    </div>
  );
}

interface ExitDialogProps {
  battle: GameBattle;
  onAnswer: (isLeaving: boolean) => void;
}

function ExitDialog({ battle, onAnswer }: ExitDialogProps) {
  const say = useText();
  const { hasLeft, snapshot } = useAtomValue(battle.session.state);
  // The match may end while the dialog is open.
  const isPointless = hasLeft || snapshot?.status === "gameOver";
  // biome-ignore lint/correctness/useExhaustiveDependencies: answers once
  useEffect(() => {
    if (isPointless) onAnswer(false);
  }, [isPointless]);
  return (
    <DialogBox
      title={say(texts.exitTitle)}
      actions={
        <>
          <Button kind="danger" onClick={() => onAnswer(true)}>
            {say(texts.exit)}
          </Button>
          <Button onClick={() => onAnswer(false)}>{say(texts.stay)}</Button>
        </>
      }
    >
      {say(texts.exitBody)}
      <p className="mt-3 flex items-center gap-2 rounded-xl bg-raised px-3 py-2">
        <AssetIcon asset="gem" />
        {say(texts.exitNote)}
      </p>
    </DialogBox>
  );
}
