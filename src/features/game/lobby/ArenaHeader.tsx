import type { ReactNode } from "react";
import StreakIcon from "~icons/material-symbols/local-fire-department-rounded";
import BattlesIcon from "~icons/material-symbols/swords-rounded";
import WinsIcon from "~icons/material-symbols/trophy-rounded";
import type { GameStats } from "../../../core/net/contract/game";
import type { GameMode } from "../../../core/net/contract/gameModes";
import { useAtomValue } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { battleTitleForLevel } from "../../economy/EnergyProfile";
import { EnergyProfileNotifier } from "../../economy/EnergyProfileNotifier";
import { texts } from "../texts";
import { ModePicture } from "../view/ModePicture";

const unknown = "—";

interface ArenaHeaderProps {
  mode: GameMode;
  /** `undefined` while they are loading, and without an account. */
  stats?: GameStats;
}

/** Shows the learner's level and statistics, and the selected mode. */
export function ArenaHeader({ mode, stats }: ArenaHeaderProps) {
  const say = useText();
  const profile = useAtomValue(EnergyProfileNotifier);
  const winRate = stats && stats.recentBattles > 0 ? `${Math.round(stats.winRate * 100)}%` : unknown;
  const games = (count: number | undefined) => (count === undefined ? unknown : say(texts.games(count)));
  return (
    <section className="@container rounded-[1.25rem] border border-line/60 bg-linear-135 from-brand-soft to-surface p-3.5 shadow-card">
      {/* Hidden with large text, to leave room for the modes. */}
      <div className="mb-3 flex @max-[17rem]:hidden items-center gap-3">
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-baseline gap-x-2">
            <h2 className="font-black text-lg leading-tight">{say(texts.arena)}</h2>
            <p className="text-muted text-xs">{say(texts.arenaDetail)}</p>
          </div>
          <p className="mt-1 flex flex-wrap items-center gap-1.5 text-muted text-xs">
            <span className="rounded-full bg-brand-soft px-2 py-0.5 font-extrabold text-brand">
              {say(texts.level(profile.userLevel))}
            </span>
            <span className="font-semibold">{say(battleTitleForLevel(profile))}</span>
          </p>
        </div>
        <ModePicture
          key={mode}
          mode={mode}
          className="animate-[icon-in_300ms_var(--ease-out-back)] text-2xl"
        />
      </div>
      <dl className="grid grid-cols-3 divide-x divide-line">
        <Figure icon={<BattlesIcon className="text-[#0ea5e9]" />} label={say(texts.battlesToday)}>
          {games(stats?.todayBattles)}
        </Figure>
        <Figure icon={<WinsIcon className="text-amber" />} label={say(texts.winRate)}>
          {winRate}
        </Figure>
        <Figure icon={<StreakIcon className="text-[#f43f5e]" />} label={say(texts.winStreak)}>
          {games(stats?.currentWinStreak)}
        </Figure>
      </dl>
    </section>
  );
}

function Figure({ icon, label, children }: { icon: ReactNode; label: string; children: ReactNode }) {
  return (
    <div className="flex min-w-0 flex-col-reverse items-center justify-end px-1 text-center">
      <dt className="text-muted text-xs">{label}</dt>
      <dd className="flex items-center gap-1 font-extrabold text-base tabular-nums">
        {icon}
        {children}
      </dd>
    </div>
  );
}
