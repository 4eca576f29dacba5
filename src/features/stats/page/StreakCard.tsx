import FireIcon from "~icons/material-symbols/local-fire-department-rounded";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { texts } from "./texts";

export function StreakCard({ streakDays }: { streakDays: number }) {
  const say = useText();
  return (
    <Card className="flex items-center gap-4">
      <span className="flex size-13 shrink-0 items-center justify-center rounded-2xl bg-[#ff6b2b]/10 text-3xl text-[#ff6b2b]">
        <FireIcon />
      </span>
      <div className="min-w-0">
        <p className="flex flex-wrap items-baseline gap-x-1.5 font-semibold text-sm">
          {say(texts.streak)}
          <span className="bg-linear-to-r from-[#ff6b2b] to-[#ff9233] bg-clip-text font-black text-3xl text-transparent tabular-nums">
            {streakDays}
          </span>
          {say(texts.streakDays(streakDays))}
        </p>
        <p className="line-clamp-2 text-muted text-sm">
          {say(streakDays > 0 ? texts.keepItUp : texts.startStreak)}
        </p>
      </div>
    </Card>
  );
}
