import { sharedModeRules } from "../../../core/net/contract/gameModes";
import { useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { bottomControls } from "../../../core/ui/bottomControls";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { ProgressRingPainter } from "../../../core/ui/painters/ProgressRingPainter";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { battleTitleForLevel } from "../../economy/EnergyProfile";
import { EnergyProfileNotifier } from "../../economy/EnergyProfileNotifier";
import { texts } from "../texts";
import { RoundBackButton } from "../view/GameRoundIconButton";
import { ModePicture } from "../view/ModePicture";
import type { GameSession } from "./GameSession";
import { FoundPlayerCard, MatchingPendingCard, MatchingPlayerCard, Versus } from "./MatchingPlayerCard";
import { useSecondsLeft } from "./useSecondsLeft";
import "./match.css";

/** Shows the search for an opponent, and then who was found. */
export function GameMatchingPage({ session }: { session: GameSession }) {
  const say = useText();
  const { phase, connection, opponent } = useAtomValue(session.state);
  const isFound = phase === "found";
  return (
    <>
      <MatchHeader session={session} isBusy={isFound} />
      <main className="flex min-h-0 flex-1 flex-col items-center justify-evenly gap-4 overflow-y-auto overflow-x-hidden px-5 py-4">
        <Radar session={session}>
          {say(isFound ? texts.matched : connection === "connected" ? texts.searching : texts.connecting)}
        </Radar>
        <Versus
          isTeam={sharedModeRules[session.setup.mode].isTeam}
          mine={<MyCard session={session} />}
          theirs={
            isFound && opponent ? (
              <span className="animate-[card-turn_700ms_var(--ease-out-back)]">
                <FoundPlayerCard session={session} />
              </span>
            ) : (
              <MatchingPendingCard />
            )
          }
        />
        <p className="not-when-low text-balance text-center text-muted text-sm">💡 {say(texts.matchTip)}</p>
      </main>
      <footer ref={bottomControls} className="px-5 pt-2 pb-[max(1.25rem,env(safe-area-inset-bottom))]">
        {isFound ? (
          <p className="flex min-h-13 items-center justify-center gap-2.5 rounded-2xl bg-success-soft px-4 font-bold text-success">
            <Spinner />
            {say(texts.entering)}
          </p>
        ) : (
          <Button
            wide
            kind="quiet"
            onClick={() => session.leave()}
            className="min-h-13 border border-line bg-surface text-ink"
          >
            {say(texts.cancelMatch)}
          </Button>
        )}
      </footer>
    </>
  );
}

/** Shows the mode and the number of rounds. */
export function MatchHeader({ session: { setup }, isBusy }: { session: GameSession; isBusy?: boolean }) {
  const say = useText();
  return (
    <header className="flex items-center gap-3 px-4 pt-3">
      <RoundBackButton disabled={isBusy} />
      <span className="mx-auto flex min-w-0 items-center gap-2 font-bold text-base">
        <ModePicture mode={setup.mode} className="not-when-narrow text-sm" />
        <h1 ref={takeLostFocus} className="truncate">
          {say(sharedModeRules[setup.mode].name)}
        </h1>
        <span className="shrink-0 text-muted text-sm">{say(texts.rounds(setup.targetRounds))}</span>
      </span>
      <span className="not-when-narrow w-10 shrink-0" />
    </header>
  );
}

export function MyCard({ session: { setup } }: { session: GameSession }) {
  const say = useText();
  const profile = useAtomValue(EnergyProfileNotifier);
  return (
    <MatchingPlayerCard
      name={setup.nickname || say(texts.learner)}
      side="mine"
      level={say(texts.level(profile.userLevel))}
      badge={say(battleTitleForLevel(profile))}
    />
  );
}

const size = 240;

/** The ring shows how much of the search time is left. */
function Radar({ session, children }: { session: GameSession; children: string }) {
  const { phase, search } = useAtomValue(session.state);
  const clock = useAtomValue(clockProvider);
  const left = useSecondsLeft(search.startedAt + search.lastsMs);
  const isFound = phase === "found";
  return (
    <div className="relative flex aspect-square w-[min(15rem,34vh)] shrink-0 items-center justify-center">
      {[0, 1, 2].map((index) => (
        <span
          key={index}
          aria-hidden
          className="absolute inset-0 animate-[radar_3s_linear_infinite] rounded-full border border-brand/50"
          style={{ animationDelay: `${index - 3}s` }}
        />
      ))}
      {!isFound && <span aria-hidden className="radar-sweep absolute inset-3 rounded-full" />}
      <svg aria-hidden viewBox={`0 0 ${size} ${size}`} className="absolute inset-0">
        <ProgressRingPainter
          progress={isFound ? 1 : 1 - (clock.now() - search.startedAt) / Math.max(search.lastsMs, 1)}
          size={size}
          width={8}
          radius={104}
          track="var(--line)"
          colours={["#38bdf8", "#818cf8", "#c084fc"]}
        />
      </svg>
      <p role="status" className="relative flex flex-col items-center">
        <span className="font-black text-4xl tabular-nums" aria-hidden>
          {isFound ? "⚔️" : `${Math.floor(left / 60)}:${String(left % 60).padStart(2, "0")}`}
        </span>
        <span className="mt-1 font-semibold text-muted text-sm">{children}</span>
      </p>
    </div>
  );
}
