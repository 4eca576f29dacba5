import { type ReactNode, useState } from "react";
import StartIcon from "~icons/material-symbols/bolt-rounded";
import { type GamePlayerRoundResult, isAiPlayer } from "../../../core/net/contract/game";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import { useAtomValue } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { isMultipleChoice } from "../match/GameSessionState";
import { judgedResult } from "../modes/GameModeController";
import { texts } from "../texts";
import { GameCountdownRing } from "../view/GameCountdownRing";
import { gamePlayerDisplayName } from "../view/gamePlayerDisplayName";
import type { GameBattle } from "./GameBattle";
import { GameRoundQuestionCard } from "./GameRoundQuestionCard";
import { KnowledgeCardLink } from "./KnowledgeCardLink";
import { WarmUpRound } from "./WarmUpRound";

/** Shows the question of the round, or what the match is waiting for. */
export function GameBattleView({ battle }: { battle: GameBattle }) {
  const say = useText();
  const { snapshot: room, selectedIndexes, submitted } = useAtomValue(battle.session.state);
  const [isWarmingUp, setWarmingUp] = useState(false);
  if (!room || room.status === "waiting" || room.status === "idle" || room.status === "starting")
    return isWarmingUp ? (
      <WarmUpRound battle={battle} />
    ) : (
      <>
        <Waiting title={say(texts.joining)}>{say(texts.drawingFirst(battle.session.setup.deckName))}</Waiting>
        {/* Appears late: usually the first question is there before. */}
        <Button
          wide
          kind="quiet"
          onClick={() => setWarmingUp(true)}
          icon={<StartIcon className="text-lg" />}
          className="min-h-13 animate-[offer-in_260ms_1500ms_backwards] border border-line bg-surface text-ink"
        >
          {say(texts.startNow)}
        </Button>
      </>
    );
  const { question } = room;
  if (!question) return <Waiting title={say(texts.drawing)} />;

  const isOver = room.status === "roundSettle";
  const resultOf = (uid: number | undefined) =>
    isOver ? room.roundResult?.results.find((result) => result.uid === uid) : undefined;
  const isMine = battle.controller.isMine(room);
  const isLocked = submitted || isOver || !isMine;
  const others = room.players.filter(({ uid }) => uid !== battle.myUid);
  const active = room.players.find(({ uid }) => uid === battle.controller.answerers(room)?.[0]);
  const activeName = active && say(gamePlayerDisplayName(active));
  const describeTurn = () => {
    if (isOver || !activeName) return battle.controller.waitingHint(room);
    if (!isMine) return texts.theirTurn(activeName);
    return submitted ? undefined : texts.yourTurn;
  };
  const describeResult = ({ uid, isCorrect, answered }: GamePlayerRoundResult) => {
    if (activeName && uid !== battle.myUid)
      return isCorrect ? texts.theyKnew(activeName) : texts.theyMissed(activeName);
    if (isCorrect) return texts.right;
    return answered ? texts.wrong : texts.timeOut;
  };
  const turn = describeTurn();
  const judged = judgedResult(room, battle.controller);
  return (
    <>
      <GameRoundQuestionCard
        key={`${room.currentRound} ${question.cardId}`}
        question={question}
        ring={<Ring battle={battle} />}
        selected={selectedIndexes}
        isLocked={isLocked}
        turn={turn ? say(turn) : undefined}
        isJudging={!!active || submitted}
        isOver={isOver}
        hasMissed={battle.controller.hasMissed(room)}
        hasBuzzer={sharedModeRules[room.mode].opensWith === "buzzer"}
        verdict={judged && { isRight: judged.isCorrect, text: say(describeResult(judged)) }}
        others={others.map((player) => {
          const isAi = isAiPlayer(player.uid);
          return {
            uid: player.uid,
            answer: resultOf(player.uid)?.answerIndexes ?? [],
            isAi,
            label: say(
              isAi && others.length === 1
                ? texts.aiChose
                : texts.opponentChose(say(gamePlayerDisplayName(player))),
            ),
          };
        })}
        intercept={
          room.isInterceptStage ? (room.interceptPlayer === battle.myUid ? "mine" : "theirs") : undefined
        }
        onOptionTap={(index) => battle.onOptionTapped(index)}
      />
      <footer className="room-when-high flex shrink-0 flex-col justify-center pt-2.5">
        {isOver ? (
          // While there is no solution, a teammate may still try the question.
          question.correctIndexes.length > 0 && <KnowledgeCardLink question={question} battle={battle} />
        ) : isMultipleChoice(question) && !isLocked ? (
          <Button wide disabled={selectedIndexes.length === 0} onClick={() => battle.session.submitAnswer()}>
            {say(texts.submit)}
          </Button>
        ) : (
          <AnswerTimeHint battle={battle} />
        )}
      </footer>
    </>
  );
}

function Waiting({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <div
      role="status"
      className="flex min-h-0 flex-1 flex-col items-center justify-center gap-4 px-6 text-center"
    >
      <span className="flex size-20 items-center justify-center rounded-full bg-brand-soft shadow-[0_0_40px_var(--glow)]">
        <span
          aria-hidden
          className="size-9 animate-spin rounded-full border-4 border-brand border-r-transparent"
        />
      </span>
      <p className="text-balance font-bold text-base">{title}</p>
      {children && <p className="text-balance text-muted text-sm">{children}</p>}
    </div>
  );
}

const shareOf = ({ left, total }: { left: number; total: number }) => (total < 1 ? 0 : left / total);

function Ring({ battle }: { battle: GameBattle }) {
  const countdown = useAtomValue(battle.countdown);
  return <GameCountdownRing seconds={countdown.left} share={shareOf(countdown)} />;
}

const urgentFrom = 4;

function AnswerTimeHint({ battle }: { battle: GameBattle }) {
  const say = useText();
  const countdown = useAtomValue(battle.countdown);
  return (
    <>
      <div aria-hidden className="h-1.5 overflow-hidden rounded-full bg-line">
        <div
          className={`h-full origin-left rounded-full transition-transform duration-1000 ease-linear ${
            countdown.left < urgentFrom ? "bg-linear-to-r from-[#fb7185] to-[#e11d48]" : "bg-brand-gradient"
          }`}
          style={{ transform: `scaleX(${shareOf(countdown)})` }}
        />
      </div>
      <p className="not-when-low mt-1.5 text-center text-muted text-xs tabular-nums">
        {say(battle.controller.timeHint(countdown.left) ?? texts.secondsLeft(countdown.left))}
      </p>
    </>
  );
}
