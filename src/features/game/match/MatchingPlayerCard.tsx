import type { ReactNode } from "react";
import SearchIcon from "~icons/material-symbols/person-search-rounded";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import { useAtomValue } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";
import { LetterAvatar, type Side } from "../view/LetterAvatar";
import type { GameSession } from "./GameSession";

interface MatchingPlayerCardProps {
  name: string;
  side: Side;
  isAi?: boolean;
  level?: string;
  badge: ReactNode;
}

/** A player, as shown before the match. */
export function MatchingPlayerCard({ name, side, isAi, level, badge }: MatchingPlayerCardProps) {
  return (
    <Frame>
      <span className="relative">
        <LetterAvatar name={name} side={side} isAi={isAi} className="text-xl" />
        {level && (
          <span className="absolute -bottom-1 left-1/2 -translate-x-1/2 rounded-full border-2 border-surface bg-brand px-1.5 font-extrabold text-[0.6875rem] text-on-brand leading-4">
            {level}
          </span>
        )}
      </span>
      <span className="flex max-w-full gap-1 font-bold text-sm">
        <span className="truncate">{name}</span>
        <span aria-hidden>{side === "mine" ? "👾" : "🐱"}</span>
      </span>
      <span
        className="max-w-full text-balance rounded-xl bg-raised px-2 py-0.5 font-bold text-xs"
        style={{ color: side === "mine" ? "var(--mine)" : "var(--theirs)" }}
      >
        {badge}
      </span>
    </Frame>
  );
}

export function FoundPlayerCard({ session }: { session: GameSession }) {
  const say = useText();
  const { opponent } = useAtomValue(session.state);
  const { isTeam } = sharedModeRules[session.setup.mode];
  const ai = isTeam ? texts.aiMate : texts.aiSparring;
  return (
    <MatchingPlayerCard
      name={opponent?.name || say(isTeam ? texts.mate : texts.rival)}
      side="theirs"
      isAi={opponent?.isAi}
      badge={say(opponent?.isAi ? ai : texts.opponentReady)}
    />
  );
}

/** A placeholder until an opponent is found. */
export function MatchingPendingCard() {
  const say = useText();
  return (
    <Frame>
      <span className="flex size-15 animate-pulse items-center justify-center rounded-full border-2 border-line border-dashed text-2xl text-muted">
        <SearchIcon />
      </span>
      <span className="font-bold text-muted text-sm">???</span>
      <span className="rounded-full bg-raised px-2 py-0.5 font-bold text-muted text-xs">
        {say(texts.searchingTag)}
      </span>
    </Frame>
  );
}

function Frame({ children }: { children: ReactNode }) {
  return (
    <div className="flex w-34 min-w-0 max-w-full flex-col items-center gap-2 rounded-2xl border border-line/60 bg-surface px-1 py-3.5 text-center shadow-card">
      {children}
    </div>
  );
}

/** Shows both players side by side. */
export function Versus({ mine, theirs, isTeam }: { mine: ReactNode; theirs: ReactNode; isTeam?: boolean }) {
  return (
    <div className="flex w-full items-center justify-center gap-4 *:min-w-0">
      {mine}
      <span
        aria-hidden
        className="not-when-narrow shrink-0 bg-linear-135 from-(--mine-to) to-(--theirs-to) bg-clip-text pr-1 font-black text-2xl text-transparent italic"
      >
        {isTeam ? "+" : "VS"}
      </span>
      {theirs}
    </div>
  );
}
