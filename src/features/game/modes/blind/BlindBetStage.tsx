import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import LockIcon from "~icons/material-symbols/lock";
import { type Atom, useAtomValue } from "../../../../core/state/atom";
import { classes } from "../../../../core/ui/classes";
import { takeLostFocus } from "../../../../core/ui/navigator/focusTitle";
import { useText } from "../../../../core/ui/useText";
import { texts } from "../../texts";
import { GameCountdownRing } from "../../view/GameCountdownRing";
import { GamePressableCard } from "../../view/GamePressableCard";
import type { Countdown } from "../GameModeController";
import { type ConfidenceLevel, confidenceLevels } from "./confidenceLevels";
import { HalfDial } from "./HalfDial";

interface BlindBetStageProps {
  /** The learner's bet, or 0 if there is none yet. */
  bet: number;
  countdown: Atom<Countdown>;
  onBet: (level: number) => void;
}

/** Asks how sure the learner is to know the question, which is still hidden. */
export function BlindBetStage({ bet, countdown, onBet }: BlindBetStageProps) {
  const say = useText();
  const { left, total } = useAtomValue(countdown);
  return (
    <section className="relative flex min-h-0 flex-1 animate-[question-in_320ms_var(--ease-out-back)] flex-col overflow-hidden rounded-3xl border-[1.5px] border-line/60 bg-surface p-4 shadow-card">
      <GameBetVeil />
      <div className="relative flex min-h-0 flex-1 flex-col justify-evenly gap-3 overflow-y-auto">
        <header className="flex items-center gap-2">
          <h2 ref={takeLostFocus} className="min-w-0 flex-1 text-balance font-black text-lg">
            {say(texts.chooseConfidence)}
          </h2>
          <GameCountdownRing seconds={left} share={total < 1 ? 0 : left / total} />
        </header>
        <div className="not-when-low mx-auto w-[min(15rem,70%)]">
          <HalfDial colours={confidenceLevels.map(({ colour }) => colour)} selected={bet - 1} />
        </div>
        <div className="flex gap-2.5">
          {confidenceLevels.map((option) => (
            <ConfidenceLevelChip
              key={option.level}
              {...option}
              isSelected={bet === option.level}
              isClosed={bet > 0}
              onTap={() => onBet(option.level)}
            />
          ))}
        </div>
        <p role="status" className="text-balance text-center text-muted text-sm">
          {say(bet > 0 ? texts.betPlaced : texts.betHint)}
        </p>
      </div>
    </section>
  );
}

interface ConfidenceLevelChipProps extends ConfidenceLevel {
  isSelected: boolean;
  /** The learner has already bet. */
  isClosed: boolean;
  onTap: () => void;
}

function ConfidenceLevelChip({ label, Icon, colour, isSelected, isClosed, onTap }: ConfidenceLevelChipProps) {
  const say = useText();
  return (
    <GamePressableCard
      aria-pressed={isSelected}
      disabled={isClosed}
      onClick={onTap}
      className={classes(
        "relative flex min-w-0 flex-1 flex-col items-center gap-2 py-4 font-extrabold text-sm",
        isClosed && !isSelected && "opacity-30",
      )}
      style={{
        border: `${isSelected ? 2 : 1.5}px solid color-mix(in srgb, ${colour} ${isSelected ? 100 : 45}%, transparent)`,
        backgroundColor: `color-mix(in srgb, ${colour} ${isSelected ? 22 : 9}%, var(--surface))`,
      }}
    >
      <span
        className="flex size-12 items-center justify-center rounded-full text-[1.75rem]"
        style={{
          color: isSelected ? "#fff" : colour,
          backgroundColor: isSelected ? colour : `color-mix(in srgb, ${colour} 18%, transparent)`,
        }}
      >
        <Icon />
      </span>
      <span className="max-w-full text-balance break-words leading-tight">{say(label)}</span>
      {isSelected && <CheckIcon className="absolute top-1.5 right-1.5 text-lg" style={{ color: colour }} />}
    </GamePressableCard>
  );
}

/** A blurred placeholder for the hidden question. */
function GameBetVeil() {
  return (
    <div aria-hidden className="absolute inset-0 flex flex-col justify-end gap-2 p-4 opacity-15 blur-[5px]">
      <span className="mx-auto h-4 w-3/5 rounded-full bg-line" />
      <span className="mx-auto mb-6 h-4 w-2/5 rounded-full bg-line" />
      {[44, 56, 62, 46].map((width) => (
        <span key={width} className="flex h-12 items-center gap-3 rounded-2xl border border-line px-3">
          <span className="size-6 rounded-full bg-line" />
          <span className="h-3 rounded-full bg-line" style={{ width: `${width}%` }} />
        </span>
      ))}
    </div>
  );
}

/** Shown beside the name of a player who has bet. The level is hidden until the betting is over. */
export function ConfidenceBadge({ level }: { level: number }) {
  const say = useText();
  const option = confidenceLevels.find((one) => one.level === level);
  const { Icon, label, colour } = option ?? { Icon: LockIcon, label: texts.hasBet, colour: "var(--muted)" };
  return (
    <span
      role="img"
      aria-label={say(label)}
      className="flex shrink-0 animate-[icon-in_300ms_var(--ease-out-back)] text-base"
      style={{ color: colour }}
    >
      <Icon />
    </span>
  );
}
