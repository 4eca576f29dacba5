import type { ReactNode } from "react";
import StreakIcon from "~icons/material-symbols/local-fire-department-rounded";
import BattlesIcon from "~icons/material-symbols/swords-rounded";
import WinsIcon from "~icons/material-symbols/trophy-rounded";
import type { GameMode, GameStats } from "../../../core/net/contract/game";
import { useAtomValue } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { battleTitleForLevel } from "../../economy/EnergyProfile";
import { EnergyProfileNotifier } from "../../economy/EnergyProfileNotifier";
import { texts } from "../texts";
import { ModePicture } from "../view/ModePicture";

const unknown = "—";

interface ArenaHeaderProps {
  mode: GameMode;
  /** None while they are fetched, and without an account. */
  stats?: GameStats;
}

/** The learner's standing, and the mode that is selected. */
export function ArenaHeader({ mode, stats }: ArenaHeaderProps) {
  const say = useText();
  const profile = useAtomValue(EnergyProfileNotifier);
  const winRate = stats && stats.recentBattles > 0 ? `${Math.round(stats.winRate * 100)}%` : unknown;
  const games = (count: number | undefined) => (count === undefined ? unknown : say(texts.games(count)));
  return (
    <section className="relative overflow-hidden rounded-[1.25rem] bg-linear-135 from-[#5b3df0] via-[#7c5cff] to-[#c14fd6] p-4 text-white shadow-[0_14px_30px_-14px_#6d45ff]">
      <span className="absolute -top-16 -right-10 size-48 rounded-full bg-white/10" />
      <span className="absolute -bottom-20 -left-12 size-44 rounded-full bg-white/8" />
      <div className="relative flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <p className="flex flex-wrap items-center gap-1.5 text-xs">
            <span className="rounded-full bg-white/20 px-2 py-0.5 font-extrabold">
              {say(texts.level(profile.userLevel))}
            </span>
            <span className="font-semibold">{say(battleTitleForLevel(profile))}</span>
          </p>
          <h2 className="mt-2 font-black text-[min(1.5rem,6.6vw)] leading-tight">{say(texts.arena)}</h2>
          <p className="text-sm text-white/90">{say(texts.arenaDetail)}</p>
        </div>
        <ModePicture
          key={mode}
          mode={mode}
          className="animate-[icon-in_300ms_var(--ease-out-back)] text-4xl"
        />
      </div>
      <dl className="relative mt-4 grid grid-cols-3 divide-x divide-white/20 rounded-2xl bg-black/25 py-2.5">
        <Figure icon={<BattlesIcon className="text-[#7dd3fc]" />} label={say(texts.battlesToday)}>
          {games(stats?.todayBattles)}
        </Figure>
        <Figure icon={<WinsIcon className="text-[#fcd34d]" />} label={say(texts.winRate)}>
          {winRate}
        </Figure>
        <Figure icon={<StreakIcon className="text-[#fda4af]" />} label={say(texts.winStreak)}>
          {games(stats?.currentWinStreak)}
        </Figure>
      </dl>
    </section>
  );
}

function Figure({ icon, label, children }: { icon: ReactNode; label: string; children: ReactNode }) {
  return (
    <div className="flex min-w-0 flex-col-reverse items-center px-1 text-center">
      <dt className="text-white/90 text-xs">{label}</dt>
      <dd className="flex items-center gap-1 font-extrabold text-base tabular-nums">
        {icon}
        {children}
      </dd>
    </div>
  );
}
