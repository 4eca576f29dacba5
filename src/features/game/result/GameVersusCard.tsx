import type { ReactNode } from "react";
import XpIcon from "~icons/material-symbols/auto-awesome-rounded";
import CrownIcon from "~icons/material-symbols/crown-rounded";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Chip, type ChipTone } from "../../../core/ui/widgets/Chip";
import { FloatingBob } from "../../../core/ui/widgets/FloatingBob";
import { AssetIcon } from "../../economy/AssetIcon";
import { texts } from "../texts";
import { LetterAvatar, type Side } from "../view/LetterAvatar";
import type { GameMatchOutcome } from "./gameOutcome";
import type { GameReward } from "./gameReport";

const titles = {
  victory: { mine: texts.mvp, tone: "success", theirs: texts.runnerUp, theirTone: "neutral" },
  left: { mine: texts.stayed, tone: "brand", theirs: texts.left, theirTone: "neutral" },
  draw: { mine: texts.evenMatch, tone: "warning", theirs: texts.evenMatch, theirTone: "warning" },
  defeat: { mine: texts.runnerUp, tone: "neutral", theirs: texts.theirVictory, theirTone: "brand" },
  passed: { mine: texts.passed, tone: "success", theirs: texts.passed, theirTone: "success" },
  failed: { mine: texts.failed, tone: "neutral", theirs: texts.failed, theirTone: "neutral" },
} as const;
const teamOutcomes = { victory: "passed", left: "passed", draw: "failed", defeat: "failed" } as const;

interface GameVersusCardProps {
  outcome: GameMatchOutcome;
  /** The players were a team. */
  isTeam: boolean;
  myName: string;
  opponentName: string;
  isAi: boolean;
  /** The opponent has left before the end. */
  hasLeft: boolean;
  myScore: number;
  opponentScore: number;
}

/** Shows both players with their scores. */
export function GameVersusCard({
  outcome,
  isTeam,
  myName,
  opponentName,
  isAi,
  hasLeft,
  myScore,
  opponentScore,
}: GameVersusCardProps) {
  const say = useText();
  const { mine, tone, theirs, theirTone } = titles[isTeam ? teamOutcomes[outcome] : outcome];
  return (
    <section className="flex items-center gap-1 rounded-3xl border border-line/60 bg-surface px-2 py-4 shadow-card">
      <Player
        name={myName}
        side="mine"
        title={say(mine)}
        tone={tone}
        isWinner={!isTeam && outcome === "victory"}
      />
      <p className="flex shrink-0 items-center gap-1.5 font-black text-3xl tabular-nums">
        <span className="text-(--mine)">{myScore}</span>
        <span className="text-muted text-xl">{isTeam ? "+" : ":"}</span>
        <span>{opponentScore}</span>
      </p>
      <Player
        name={opponentName}
        isAi={isAi}
        side="theirs"
        title={say(hasLeft ? texts.left : theirs)}
        tone={hasLeft ? "neutral" : theirTone}
      />
    </section>
  );
}

interface PlayerProps {
  name: string;
  side: Side;
  title: string;
  tone: ChipTone;
  isAi?: boolean;
  isWinner?: boolean;
}

function Player({ name, side, title, tone, isAi, isWinner }: PlayerProps) {
  return (
    <div className="flex min-w-0 flex-1 flex-col items-center gap-1.5 text-center">
      <span className="relative">
        {isWinner && (
          <span className="-top-5 -left-1.5 -rotate-15 absolute z-10 text-3xl text-amber">
            <FloatingBob>
              <CrownIcon />
            </FloatingBob>
          </span>
        )}
        <LetterAvatar name={name} side={side} isAi={isAi} className="text-lg" />
      </span>
      <span className="line-clamp-2 max-w-full font-bold text-sm">{name}</span>
      <Chip tone={tone}>
        <span className="whitespace-normal">{title}</span>
      </Chip>
    </div>
  );
}

const xpNotes = {
  victory: texts.xpVictory,
  left: texts.xpAnswers,
  draw: texts.xpDraw,
  defeat: texts.xpDefeat,
};

interface GameRewardTilesProps {
  outcome: GameMatchOutcome;
  /** `undefined` while it is loading, `null` if the server did not return it. */
  reward: GameReward | null | undefined;
}

export function GameRewardTiles({ outcome, reward }: GameRewardTilesProps) {
  const say = useText();
  const isLucky = !!reward && (reward.lotteryHit || reward.rewardEnergy > 0);
  const amountOf = (what: "gainedXp" | "rewardEnergy") =>
    reward ? signed(reward[what]) : reward === null ? "–" : "…";
  return (
    <section className="grid grid-cols-2 gap-2.5">
      <GameIconStatTile
        icon={<XpIcon className="text-brand" />}
        title={say(texts.xpReward)}
        value={amountOf("gainedXp")}
        // Only correct answers earn XP, whatever the outcome.
        note={reward?.gainedXp ? say(xpNotes[outcome]) : undefined}
        colour="text-brand"
      />
      <GameIconStatTile
        icon={<AssetIcon asset="energy" />}
        title={say(texts.luckyEnergy)}
        value={amountOf("rewardEnergy")}
        note={reward ? say(isLucky ? texts.lucky : texts.unlucky) : undefined}
        colour="text-warning"
      />
    </section>
  );
}

const signed = (amount: number) => (amount > 0 ? `+${amount}` : String(amount));

interface GameIconStatTileProps {
  icon: ReactNode;
  title: string;
  value: string;
  note: string | undefined;
  colour: string;
}

function GameIconStatTile({ icon, title, value, note, colour }: GameIconStatTileProps) {
  return (
    // With large text on a small phone, the words wrap below the icon.
    <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1 rounded-2xl border border-line/60 bg-surface p-3 shadow-card">
      <span className="flex size-9 shrink-0 items-center justify-center rounded-full bg-raised text-xl">
        {icon}
      </span>
      <span className="min-w-0 flex-1 basis-20">
        <span className="block text-muted text-xs">{title}</span>
        <span className="flex flex-wrap items-baseline gap-x-1.5">
          <span
            key={value}
            className={classes(
              "animate-[icon-in_300ms_var(--ease-out-back)] font-black text-xl tabular-nums",
              colour,
            )}
          >
            {value}
          </span>
          {note && <span className="text-muted text-xs">{note}</span>}
        </span>
      </span>
    </div>
  );
}
