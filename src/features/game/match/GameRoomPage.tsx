import type { CSSProperties } from "react";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import { gameTimes } from "../../../core/net/contract/gameTimes";
import { useAtomValue } from "../../../core/state/atom";
import { bottomControls } from "../../../core/ui/bottomControls";
import { ProgressRingPainter } from "../../../core/ui/painters/ProgressRingPainter";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { texts } from "../texts";
import { MatchHeader, MyCard } from "./GameMatchingPage";
import type { GameSession } from "./GameSession";
import { FoundPlayerCard, Versus } from "./MatchingPlayerCard";
import "./match.css";

/** Shows the players, and counts down to the first question. */
export function GameRoomPage({ session }: { session: GameSession }) {
  const say = useText();
  const { secondsToStart, snapshot } = useAtomValue(session.state);
  return (
    <>
      <MatchHeader session={session} />
      <main className="flex min-h-0 flex-1 flex-col items-center justify-evenly gap-4 overflow-y-auto overflow-x-hidden px-5 py-4">
        <div className="text-center">
          <h2 className="font-black text-2xl">{say(texts.matchFound)}</h2>
          <p className="not-when-low mt-1 text-muted text-sm">{say(texts.startingSoon)}</p>
        </div>
        <CountdownOrb seconds={snapshot ? secondsToStart : undefined} />
        <Versus
          isTeam={sharedModeRules[session.setup.mode].isTeam}
          mine={
            <span
              className="animate-[side-in_650ms_var(--ease-out-back)]"
              style={{ "--from": "-45vw" } as CSSProperties}
            >
              <MyCard session={session} />
            </span>
          }
          theirs={
            <span
              className="animate-[side-in_650ms_var(--ease-out-back)]"
              style={{ "--from": "45vw" } as CSSProperties}
            >
              <FoundPlayerCard session={session} />
            </span>
          }
        />
        <span className="not-when-low max-w-full">
          <Chip tone="brand">{session.setup.deckName}</Chip>
        </span>
      </main>
      <footer ref={bottomControls} className="px-5 pt-2 pb-[max(1.25rem,env(safe-area-inset-bottom))]">
        <Button
          wide
          kind="quiet"
          onClick={() => session.leave()}
          className="min-h-13 border border-line bg-surface text-ink"
        >
          {say(texts.cancelReady)}
        </Button>
      </footer>
    </>
  );
}

const size = 220;

/** `seconds` is `undefined` until the room is joined. */
function CountdownOrb({ seconds }: { seconds: number | undefined }) {
  const say = useText();
  return (
    <div className="relative flex aspect-square w-[min(13.75rem,26vh)] shrink-0 items-center justify-center">
      <svg aria-hidden viewBox={`0 0 ${size} ${size}`} className="absolute inset-0">
        <ProgressRingPainter
          progress={seconds === undefined ? 1 : seconds / gameTimes.start}
          size={size}
          width={10}
          radius={98}
          track="var(--line)"
          colours={["#38bdf8", "#2dd4bf", "#6366f1", "#a855f7"]}
          hasGlow
        />
      </svg>
      <p role="timer" className="relative flex flex-col items-center">
        <span
          key={seconds}
          className="animate-[count-in_420ms_var(--ease-out-back)] bg-linear-135 from-(--mine-from) to-(--mine-to) bg-clip-text font-black text-[min(5rem,13vh)] text-transparent tabular-nums leading-none"
        >
          {seconds ?? "…"}
        </span>
        <span className="mt-1 font-semibold text-muted text-sm">{say(texts.getReady)}</span>
      </p>
    </div>
  );
}
