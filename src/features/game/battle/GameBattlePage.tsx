import { type RefObject, useEffect, useRef } from "react";
import OfflineIcon from "~icons/material-symbols/wifi-off-rounded";
import { useAtomValue } from "../../../core/state/atom";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";
import { GameAnswerExplanationSheet } from "./GameAnswerExplanationSheet";
import type { GameBattle } from "./GameBattle";
import { GameBattleHeader } from "./GameBattleHeader";
import { GameBattleTopBar } from "./GameBattleTopBar";
import { GameBattleView } from "./GameBattleView";
import { GameOverView } from "./GameOverView";

/** The running match, and then its result. */
export function GameBattlePage({ battle }: { battle: GameBattle }) {
  const say = useText();
  const { session, controller } = battle;
  const { snapshot: room, opponent, connection } = useAtomValue(session.state);
  // Renders again when the mode's state changes, because `answerers`, `stage` and others depend on it.
  useAtomValue(controller.state);
  const content = useRef<HTMLElement>(null);
  useExplanationSheet(battle, content);
  if (room?.status === "gameOver") return <GameOverView battle={battle} room={room} />;

  return (
    <>
      <GameBattleTopBar {...session.setup} />
      <GameBattleHeader
        myUid={battle.myUid}
        myName={session.setup.nickname || say(texts.me)}
        opponentName={opponent?.name || say(texts.rival)}
        room={room}
        answerers={room && controller.answerers(room)}
        badge={(player) => controller.badge(player)}
      />
      {connection === "reconnecting" && (
        <p
          role="status"
          className="mx-4 mt-2 flex shrink-0 items-center justify-center gap-2 rounded-xl bg-warning-soft px-3 py-2 font-semibold text-sm text-warning"
        >
          <OfflineIcon className="text-lg" />
          {say(texts.reconnecting)}
        </p>
      )}
      <main
        ref={content}
        className="relative flex min-h-0 flex-1 flex-col px-4 pt-2.5 pb-[max(0.5rem,env(safe-area-inset-bottom))]"
      >
        {room && controller.banner(room)}
        {(room && controller.stage(room)) ?? <GameBattleView battle={battle} />}
        {room && controller.overlay(room)}
      </main>
    </>
  );
}

/** Shows `battle.explanation` in a sheet, and closes the sheet when the match goes on. */
function useExplanationSheet(battle: GameBattle, content: RefObject<HTMLElement | null>) {
  const navigator = useNavigator();
  const explanation = useAtomValue(battle.explanation);
  useEffect(() => {
    if (!explanation) return undefined;
    const closed = navigator.showSheet(() => <GameAnswerExplanationSheet {...explanation} />);
    const { close } = navigator.getLayers().at(-1)!;
    closed.then(() => battle.closeExplanation(explanation));
    return () => {
      close();
      // The next question appears while the sheet still has the focus. Waits until the sheet has returned it.
      setTimeout(() => takeLostFocus(content.current?.querySelector("h2") ?? null), 500);
    };
  }, [explanation, battle, navigator, content]);
}
