import { useState } from "react";
import { gameTimes } from "../../../core/net/contract/gameTimes";
import { useText } from "../../../core/ui/useText";
import { deviceHaptics } from "../../../platform/Haptics";
import { useSecondsLeft } from "../match/useSecondsLeft";
import { texts } from "../texts";
import { GameCountdownRing } from "../view/GameCountdownRing";
import type { GameBattle } from "./GameBattle";
import { GameRoundQuestionCard } from "./GameRoundQuestionCard";
import { KnowledgeCardLink } from "./KnowledgeCardLink";

/** A practice question while the learner waits for the others. The server does not know about it. */
export function WarmUpRound({ battle }: { battle: GameBattle }) {
  const say = useText();
  const [end] = useState(() => battle.clock.now() + gameTimes.answer * 1000);
  const left = useSecondsLeft(end);
  const [selected, select] = useState<number>();
  const isOver = selected !== undefined || left === 0;
  const isRight = selected === 0;
  const question = {
    cardId: 0,
    quizType: "single",
    stem: say(texts.warmUpStem(battle.session.setup.deckName)),
    options: [texts.warmUpRight, texts.warmUpCramming, texts.warmUpSkimming, texts.warmUpNothing].map(say),
    correctIndexes: [0],
    explanation: say(texts.warmUpReason),
  };
  return (
    <>
      <GameRoundQuestionCard
        question={question}
        ring={!isOver && <GameCountdownRing seconds={left} share={left / gameTimes.answer} />}
        selected={selected === undefined ? [] : [selected]}
        isLocked={isOver}
        turn={say(texts.warmUp)}
        isJudging={false}
        isOver={isOver}
        hasMissed={false}
        verdict={
          isOver
            ? {
                isRight,
                text: say(isRight ? texts.right : selected === undefined ? texts.timeOut : texts.wrong),
              }
            : undefined
        }
        others={[]}
        onOptionTap={(index) => {
          select(index);
          deviceHaptics.lightImpact();
          battle.sounds.announce(
            index === 0 ? "correct" : "wrong",
            index === 0 ? "toneCorrect" : "toneWrong",
          );
        }}
      />
      <footer className="room-when-high flex shrink-0 flex-col justify-center pt-2.5">
        {isOver && <KnowledgeCardLink question={question} battle={battle} />}
      </footer>
    </>
  );
}
